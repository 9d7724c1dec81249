/**
 * A field for numbers turns the Japanese input of Windows off, and it stays off. The first text field after one gets it
 * back, once; whatever the user chooses later is left alone.
 */
export function restoreJapaneseInput(): void {
  const { imeBridge } = window;
  if (imeBridge?.setJapanese === undefined) return;
  let isWanted = false;
  document.addEventListener(
    "focusin",
    ({ target }) => {
      if (!(target instanceof HTMLElement)) return;
      if (isNumeric(target)) {
        isWanted = true;
      } else if (isWanted && takesText(target)) {
        isWanted = false;
        void imeBridge.setJapanese?.();
      }
    },
    true,
  );
}

function isNumeric(field: HTMLElement): boolean {
  if (!(field instanceof HTMLInputElement)) return false;
  return field.type === "number" || ["numeric", "decimal", "tel"].includes(field.inputMode);
}

function takesText(field: HTMLElement): boolean {
  return (
    field.isContentEditable ||
    field instanceof HTMLTextAreaElement ||
    (field instanceof HTMLInputElement && ["text", "search"].includes(field.type))
  );
}
