import { byId } from "../base/elements";

/** Shows the centre line of each page for exactly true. Gives the new state. */
export function setPageCenterGuidesVisible(visible: unknown): boolean {
  return byId("pageCenterGuideLayer").classList.toggle("is-visible", visible === true);
}
