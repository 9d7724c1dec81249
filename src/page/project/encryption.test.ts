/*
 * Holds the encryption to a file format that other programs share: a fixed envelope must open,
 * spoilt ones must be refused with the right message, and a fresh one must come back unchanged.
 * The refusals mostly use an envelope with few iterations, which keeps the key derivation short.
 */
import { expect, test } from "vitest";
import { base64ToUint8Array, uint8ArrayToBase64 } from "../base/base64";
import { decryptAppState, encryptAppState } from "./encryption";

/**
 * The space in front belongs to the password: the trimmed form serves below as a wrong one.
 */
const PASSWORD = " 秘密 pass";

/** Made by another program. */
const file = {
  format: "oldlaw-encrypted-v1",
  savedAt: "2026-01-31T00:30:05.000Z",
  algorithm: "AES-GCM",
  kdf: "PBKDF2",
  hash: "SHA-256",
  iterations: 150000,
  salt: "ABEiM0RVZneImaq7zN3u/w==",
  iv: "AQIDBAUGBwgJCgsM",
  data: "DEbN7ywqptX2WGqRKmMvvOa0TSgzJJKY4paAst0BBTAm2QGsQ4KJ2r0y4vC8paKWBMzVa22is9YZ5vmPer4R",
};
const content = { cards: [{ dataset: { name: "山田太郎" } }] };
/**
 * Salt and iv stay the same, but the key differs with the iterations, so the data is another too.
 */
const fastFile = { ...file, iterations: 1000, data: "Z0XlRqhTjTJs72FNfqbyqVcjXs2WdmoRGa3beQ==" };

// A missing number and a text both become NaN, which falls back to 150,000, the number this file
// was made with.
test.each([
  ["as written", file, content],
  ["with base64 over several lines", { ...file, data: file.data.replace(/(.{20})/g, "$1\r\n　") }, content],
  ["without iterations", { ...file, iterations: undefined }, content],
  ["with a text for iterations", { ...file, iterations: "多い" }, content],
  ["with iterations of its own", fastFile, { cards: [] }],
])("a file %s opens", async (_, envelope, expected) => {
  expect(await decryptAppState(envelope, PASSWORD)).toEqual(expected);
});

const broken = "パスワードが違うか、ファイルが壊れています。";
test.each([
  ["another password", fastFile, PASSWORD.trim(), broken],
  ["a changed byte", { ...fastFile, data: fastFile.data.replace("Z0", "Z1") }, PASSWORD, broken],
  ["no base64", { ...fastFile, salt: "壊れ" }, PASSWORD, broken],
  ["iterations that would never end", { ...fastFile, iterations: 4_000_000_000 }, PASSWORD, broken],
  ["half an iteration", { ...fastFile, iterations: 0.5 }, PASSWORD, broken],
  ["another format", { ...fastFile, format: "other" }, PASSWORD, "暗号化データの形式が正しくありません。"],
])("%s is refused", async (_, envelope, password, message) => {
  await expect(decryptAppState(envelope, password)).rejects.toThrow(message);
});

test("a large project comes back, and no two files are alike", async () => {
  const state = { cards: [], memo: "相続".repeat(100_000) };
  const first = await encryptAppState(state, PASSWORD);
  const second = await encryptAppState(state, PASSWORD);
  expect(Object.keys(first)).toEqual(Object.keys(file));
  // AES-GCM keeps the length of the text and adds a tag of 16 bytes.
  expect(base64ToUint8Array(first.data)).toHaveLength(new TextEncoder().encode(JSON.stringify(state)).length + 16);
  for (const member of ["salt", "iv", "data"] as const) expect(first[member] === second[member]).toBe(false);
  expect(await decryptAppState(first, PASSWORD)).toEqual(state);
});

test("base64 is that of every other program", () => {
  // 100,000 is one more than a multiple of three, so the padding at the end is compared as well.
  const bytes = Uint8Array.from({ length: 100_000 }, (_, index) => index % 251);
  expect(uint8ArrayToBase64(bytes) === Buffer.from(bytes).toString("base64")).toBe(true);
});
