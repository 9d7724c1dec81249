import type { CardData } from "../../document/types";

/** From whom a person received by a succession of the old law. */
export interface OldLawReceiveSelection {
  /** False: the other fields are empty. */
  readonly enabled: boolean;
  /** "isan" is left over from older versions: heirs of an estate are worked out, never stored. */
  readonly type: "" | "katoku" | "isan";
  readonly fromLedgerId: string;
  readonly fromName: string;
}

const NONE: OldLawReceiveSelection = { enabled: false, type: "", fromLedgerId: "", fromName: "" };

/** The selection as it is saved on a card. */
export function receivedSelection(data: CardData): OldLawReceiveSelection {
  const type = data.oldLawReceiveType?.trim();
  const fromLedgerId = data.oldLawFromLedgerId?.trim() ?? "";
  const fromName = data.oldLawFromName?.trim() ?? "";
  if (data.oldLawReceiveEnabled?.trim() !== "1" || (type !== "katoku" && type !== "isan")) return NONE;
  return fromLedgerId === "" && fromName === "" ? NONE : { enabled: true, type, fromLedgerId, fromName };
}
