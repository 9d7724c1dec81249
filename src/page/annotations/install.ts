import { showAnnotations } from "./view";

/** Shows what the user put on the chart beside the cards. */
export function installAnnotations(): void {
  showAnnotations();
}
