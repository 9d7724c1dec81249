import { benchCanvas } from "./bench-canvas";
import { benchInheritance } from "./bench-inheritance";
import { benchKoseki } from "./bench-koseki";
import { benchLayout } from "./bench-layout";
import { benchLines } from "./bench-lines";
import { benchOutput } from "./bench-output";
import { time } from "./timing";

async function runBench(): Promise<void> {
  // Nobody is here to dismiss a message, and the next one would wait for that.
  setInterval(() => document.getElementById("zkAppModalAlertOk")?.click());
  await benchCanvas();
  await benchLines();
  await benchLayout();
  await time(benchInheritance);
  await benchKoseki();
  await benchOutput();
}

Object.assign(window, { runBench });
