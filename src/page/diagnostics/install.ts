import { installBrowserUi } from "./inspector/screen";
import { installFieldReport } from "./report/panel";

/** What helps to find faults in the program. Nothing of it is visible until somebody asks for it. */
export function installDiagnostics(): void {
  installFieldReport();
  installBrowserUi(document);
}
