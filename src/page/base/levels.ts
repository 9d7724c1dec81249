/**
 * The only place with stacking levels. The first block holds inside the canvas, the second inside its viewport, the
 * third on the page. Style sheets read them as `var(--level-dragged-cards)`.
 */
export const levels = {
  lines: 1,
  annotationLines: 4,
  cards: 5,
  masks: 6,
  annotations: 8,
  maskOverlay: 10,
  draggedCards: 12,
  rangeOverlay: 40,
  images: 80,
  captureFrame: 95,

  palette: 40,

  outlineConfirm: 45,
  dialog: 50,
  ledger: 80,
  successionWindow: 900,
  simulator: 1000,
  smallDialog: 1500,
  annotationDialog: 2000,
  lineDelete: 2600,
  saveChoice: 5000,
  textPrompt: 5600,
  wordChoice: 6200,
  releaseQuestion: 7200,
  calculationQuestion: 9000,
  calculationOverlay: 9500,
  tableFilter: 9999,
  specialRelation: 12040,
  inspector: 30000,
  loadWindow: 88000,
  dataProtection: 89500,
  fullLock: 2147483000,
  fieldReport: 2147483590,
  message: 2147483600,
  notice: 2147483647,
} as const;

/** Makes the levels readable for style sheets. */
export function publishLevels(): void {
  for (const [name, level] of Object.entries(levels)) {
    const words = name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
    document.documentElement.style.setProperty(`--level-${words}`, String(level));
  }
}
