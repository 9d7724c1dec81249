import { recordCalculations } from "./audit/calculation-log";
import { recordSummaries } from "./common-model/relation-summary";
import { installBrowserUi } from "./inspector/screen";
import { recordDrawings } from "./operation-performance";
import { recordPersonSaves } from "./person-save/record";
import { installFieldReport } from "./report/panel";

/** What helps to find faults in the program. Nothing of it is visible until somebody asks for it. */
export function installDiagnostics(): void {
  recordDrawings();
  recordPersonSaves();
  recordSummaries();
  recordCalculations();
  installFieldReport();
  installBrowserUi(document);
}
