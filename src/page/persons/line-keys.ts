import type { ProjectDocument } from "../document/types";

/**
 * Keys of line parts stand in project files, so their form is fixed: "marriage:L0001↔L0002:primary",
 * "bundle:L0001+L0002:child:L0003", "parent-child:L0001→L0003", "single-parent-bracket:L0001". A person without an ID
 * stood there as "name:太郎".
 */
export function marriageKey(a: string, b: string): string {
  return `marriage:${inOrder(a, b).join("↔")}`;
}

/** Of the lines from a couple to its children. Each part adds its own ending. */
export function coupleBundleKey(a: string, b: string): string {
  return `bundle:${inOrder(a, b).join("+")}`;
}

export function bundleLeafKey(bundleKey: string, childId: string, isAdopted: boolean): string {
  return `${bundleKey}:${isAdopted ? "adoption" : "child"}:${childId}`;
}

export function directLineKey(parentId: string, childId: string, isAdopted: boolean): string {
  return `${isAdopted ? "adoption" : "parent-child"}:${parentId}→${childId}`;
}

/** What all bent lines from one parent share when they are moved. */
export function singleParentBracketKey(parentId: string): string {
  return `single-parent-bracket:${parentId}`;
}

/** The key of the bundle to which a part belongs; undefined for lines of another kind. */
export function bundleKeyOf(key: string): string | undefined {
  return BUNDLE_KEY.exec(key)?.[1];
}

/** The document without what it keeps for some lines: where they were moved, and that they are hidden. */
export function withoutStoredLines(document: ProjectDocument, isGone: (key: string) => boolean): ProjectDocument {
  const left = <Value>(record: Readonly<Record<string, Value>>) =>
    Object.fromEntries(Object.entries(record).filter(([key]) => !isGone(key)));
  const { bundleHorizontalOffsets, relationshipLineOffsets } = document.relationshipLayout;
  return {
    ...document,
    relationshipLayout: {
      bundleHorizontalOffsets: left(bundleHorizontalOffsets),
      relationshipLineOffsets: left(relationshipLineOffsets),
    },
    hiddenRelationshipKeys: document.hiddenRelationshipKeys.filter((key) => !isGone(key)),
  };
}

/** The persons whom the key of a line part names. */
export function personsInLineKey(key: string): readonly string[] {
  return tokensOf(key.trim())
    .map((token) => token.trim())
    .filter((token) => token !== "" && !token.startsWith("name:"));
}

/** The bundle's own key, the couple in it, and the child to whom a part leads. */
const BUNDLE_KEY = /^(bundle:(.*?))(?::(?:single-)?(?:stem|trunk)|:(?:child|adoption):([^:]*))?$/s;

function tokensOf(key: string): readonly string[] {
  const marriage = /^marriage:(.*?)(?::(?:primary|secondary|marriage-wide-hit))?$/s.exec(key);
  if (marriage) return marriage[1]!.split("↔");
  const bundle = BUNDLE_KEY.exec(key);
  if (bundle) return [...bundle[2]!.split("+"), bundle[3] ?? ""];
  const direct = /^(?:parent-child|adoption|single-parent-bracket):(.*)$/s.exec(key);
  return direct ? direct[1]!.split("→") : [];
}

/** By code unit, so that the order is the same everywhere. */
function inOrder(a: string, b: string): readonly string[] {
  return [a, b].sort();
}
