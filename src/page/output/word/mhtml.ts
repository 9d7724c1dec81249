import { uint8ArrayToBase64 } from "../../base/base64";
import type { WordImage } from "./document";

/** Text and pictures of a Word file in one package, in which the text finds each picture by its content ID. */
export function packWithImages(html: string, images: readonly WordImage[], now: Date): string {
  const boundary = `----=_NextPart_Zelkora_${now.getTime().toString(36)}`;
  const parts = images.flatMap(({ src, contentId, fileName }) => {
    // Only letters of base64: anything else could end the part and begin another.
    const data = src.replace(/^data:image\/png;base64,/, "").replace(/[^A-Za-z0-9+/=]/g, "");
    if (data === "") return [];
    return [
      `--${boundary}`,
      "Content-Type: image/png",
      "Content-Transfer-Encoding: base64",
      `Content-ID: <${contentId}>`,
      `Content-Location: ${fileName}`,
      "",
      wrapBase64Lines(data),
    ];
  });
  return [
    "MIME-Version: 1.0",
    `Content-Type: multipart/related; type="text/html"; boundary="${boundary}"`,
    "",
    `--${boundary}`,
    'Content-Type: text/html; charset="utf-8"',
    "Content-Transfer-Encoding: base64",
    "Content-Location: file:///C:/Zelkora/word-output.html",
    "",
    wrapBase64Lines(uint8ArrayToBase64(new TextEncoder().encode(html))),
    ...parts,
    `--${boundary}--`,
    "",
  ].join("\r\n");
}

export function wrapBase64Lines(text: string): string {
  return (text.match(/.{1,76}/g) ?? []).join("\r\n");
}
