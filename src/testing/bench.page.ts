/*
 * Puts a function on `window` that runs the benchmarks of the page one after another. Each is
 * awaited, so none takes time from another's measurement.
 */
import { benchAnnotations } from "./bench-annotations";
import { benchCanvas } from "./bench-canvas";
import { benchCaseList } from "./bench-case-list";
import { benchInheritance } from "./bench-inheritance";
import { benchKoseki } from "./bench-koseki";
import { benchLayout } from "./bench-layout";
import { benchLedger } from "./bench-ledger";
import { benchLines } from "./bench-lines";
import { benchOutput } from "./bench-output";
import { benchReport } from "./bench-report";
import { benchSimulator } from "./bench-simulator";
import { time } from "./timing";

async function runBench(): Promise<void> {
  // Nobody is here to dismiss a message, and the next one would wait for that.
  setInterval(() => document.getElementById("zkAppModalAlertOk")?.click());
  await benchCanvas();
  await benchLines();
  await benchLayout();
  await benchAnnotations();
  // This one and two below are tables of operations, so `time` is called here and not in their own
  // files.
  await time(benchInheritance);
  await benchLedger();
  await time(benchKoseki);
  await time(benchCaseList);
  await benchOutput();
  await benchSimulator();
  await benchReport();
}

// Names in a module are not global, and the caller outside evaluates `runBench()` by name.
Object.assign(window, { runBench });
