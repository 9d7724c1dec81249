import { annotationNames } from "./annotations/public-names";
import { baseNames } from "./base/public-names";
import { canvasNames } from "./canvas/public-names";
import { diagnosticsNames } from "./diagnostics/public-names";
import { ruleNames } from "./diagnostics/published/rules";
import { documentNames } from "./document/public-names";
import { editorNames } from "./editor/public-names";
import { inheritanceNames } from "./inheritance/public-names";
import { kosekiNames } from "./koseki/public-names";
import { ledgerNames } from "./ledger/public-names";
import { lineNames } from "./lines/public-names";
import { outputNames } from "./output/public-names";
import { personIndexNames } from "./person-index/public-names";
import { personNames } from "./persons/public-names";
import { projectNames } from "./project/public-names";
import { simulatorNames } from "./simulator/public-names";

/** Each room has a table of its own, from public name to member. What a getter gives is worked out anew each time. */
export const tables: readonly object[] = [
  baseNames,
  documentNames,
  personNames,
  ruleNames,
  canvasNames,
  annotationNames,
  lineNames,
  projectNames,
  editorNames,
  kosekiNames,
  personIndexNames,
  inheritanceNames,
  ledgerNames,
  outputNames,
  simulatorNames,
  diagnosticsNames,
];

/** Puts on the page's global object what other programs look for there. Code of this program imports instead. */
export function publishNames(): void {
  for (const table of tables) Object.defineProperties(window, Object.getOwnPropertyDescriptors(table));
}
