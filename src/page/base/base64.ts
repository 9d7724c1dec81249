/** As many bytes as one call takes as arguments without harm. */
const RUN_LENGTH = 0x8000;

export function uint8ArrayToBase64(bytes: Uint8Array): string {
  let binary = "";
  for (let start = 0; start < bytes.length; start += RUN_LENGTH) {
    binary += String.fromCharCode(...bytes.subarray(start, start + RUN_LENGTH));
  }
  return btoa(binary);
}

/** White space anywhere in the text is ignored. */
export function base64ToUint8Array(text: string): Uint8Array<ArrayBuffer> {
  const binary = atob(text.replace(/\s/g, ""));
  const bytes = new Uint8Array(binary.length);
  for (let index = 0; index < binary.length; index += 1) bytes[index] = binary.charCodeAt(index);
  return bytes;
}
