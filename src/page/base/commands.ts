import { byId } from "./elements";

/** Gives a button of the frame its action. Until then the button is disabled. */
export function command(buttonId: string, run: () => unknown): void {
  const button = byId(buttonId, HTMLButtonElement);
  button.addEventListener("click", () => void run());
  button.disabled = false;
}
