/**
 * Makes the characters that the user has defined on Windows (外字) appear wherever a font list names "ZelkoraEUDC". Without
 * such a font, or with one that the browser cannot read, they show in whatever other font it finds.
 */
export async function loadWindowsEudcFont(): Promise<void> {
  const reply = await window.eudcBridge?.getFont?.();
  if (!reply?.ok) return;
  const face = new FontFace("ZelkoraEUDC", `url("${reply.dataUrl}") format("truetype")`, {
    style: "normal",
    weight: "400",
    unicodeRange: "U+E000-F8FF",
  });
  try {
    document.fonts.add(await face.load());
  } catch {
    return;
  }
  document.documentElement.dataset.windowsEudc = "loaded";
}
