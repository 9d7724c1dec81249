/*
 * Checks the package of text and pictures: how base64 is wrapped, and that the parts stay
 * separate.
 */
import { expect, test } from "vitest";
import { packWithImages, wrapBase64Lines } from "./mhtml";

test("base64 has 76 letters on a line", () => {
  const lengths = [0, 152, 153].map((length) =>
    wrapBase64Lines("A".repeat(length))
      .split("\r\n")
      .map((line) => line.length),
  );
  expect(lengths).toEqual([[0], [76, 76], [76, 76, 1]]);
});

test("a picture is a part of its own, whatever the project file wrote into it", () => {
  const box = { left: 0, top: 0, width: 1, height: 1 };
  const image = (name: string, src: string) => ({ contentId: `${name}@here`, fileName: `${name}.png`, src, box });
  // The ending is the time in base 36: 1000 = 27 * 36 + 28, written rs.
  const boundary = "----=_NextPart_Zelkora_rs";
  const harmful = `data:image/png;base64,QUJD\r\n--${boundary}\r\nContent-Type: text/html\r\n\r\n<script>`;
  const text = packWithImages("図", [image("a", harmful), image("b", "data:image/png;base64,REVG")], new Date(1000));
  // Five pieces: the head, the text, two pictures and the closing mark. 5Zuz is 図 in UTF-8. The
  // line breaks and hyphens in the first source are filtered out, so its boundary does not split
  // the package.
  expect(text.split(`--${boundary}`).map((part) => part.split("\r\n\r\n").slice(1).join("|").trim())).toEqual([
    "",
    "5Zuz",
    expect.stringMatching(/^QUJD[A-Za-z0-9+/=]*$/),
    "REVG",
    "",
  ]);
  expect(text).toContain("Content-ID: <b@here>\r\nContent-Location: b.png\r\n\r\nREVG\r\n--");
  expect(text.endsWith(`--${boundary}--\r\n`)).toBe(true);
});
