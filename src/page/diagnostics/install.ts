import { installBrowserUi } from "./inspector/screen";

/** What helps to find faults in the program. Nothing of it is visible until somebody asks for it. */
export function installDiagnostics(): void {
  installBrowserUi(document);
}
