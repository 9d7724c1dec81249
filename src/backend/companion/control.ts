/*
 * Starts the companion program at the page's request and keeps one state for it, which the page
 * can ask for and is told of when it changes. Three sources feed that state: messages on the
 * control channel, events of the child process, and a watchdog for a start that takes too long.
 * All of them pass through `change`, so the rules for what follows what lie in `nextState` alone.
 */
import { type ChildProcess, spawn } from "node:child_process";
import type { GaijiAppSnapshot } from "#shared/bridge";
import { errorText } from "#shared/errors";
import type { BackEnd } from "../bridge";
import { bringForward } from "../focus";
import { GAIJI_APP_EXPECTED_SHA256 } from "../settings";
import { type ControlChannel, openControlChannel } from "./channel";
import { createExecutableCheck, gaijiExecutablePath } from "./executable";
import { type CompanionEvent, eventOf, nextState, notStarted } from "./state";

const GAIJI_APP_START_WATCHDOG_MS = 30_000;

export interface CompanionProgram {
  readonly executablePath: string;
  readonly sha256: string;
  start(executablePath: string, launchArguments: readonly string[]): ChildProcess;
}

/**
 * Lets the page start the companion program for 外字 and follow its state. Gives the function for the end of this program:
 * it asks the companion to end too, and from then on nothing starts it and the page hears nothing of it.
 */
export function serveCompanion(
  { platform, mainWindow, handle }: Omit<BackEnd, "projects">,
  program: CompanionProgram = releasedProgram(),
): () => void {
  const verifyGaijiExecutable = createExecutableCheck(program.sha256);
  let now = notStarted;
  let isQuitting = false;
  let channel: ControlChannel | undefined;
  // The process of the latest launch while it still matters; clearing it makes that process's
  // later events count for nothing.
  let launched: ChildProcess | undefined;
  let stopWatchdog = () => {};

  const gaijiAppSnapshot = (): GaijiAppSnapshot => ({ state: now.state, error: now.error });

  const change = (event: CompanionEvent) => {
    const next = nextState(now, event);
    // `nextState` returning the same object means that nothing changed, so the page gets no
    // notice.
    if (isQuitting || next === now) return;
    now = next;
    // Taken now, because the window may come later and `now` may have moved on by then.
    const snapshot = gaijiAppSnapshot();
    void mainWindow.then((window) => window.notify("gaijiAppBridge.onState", snapshot));
  };

  const forgetLaunch = () => {
    stopWatchdog();
    launched = undefined;
  };

  const fail = (error: unknown) => {
    forgetLaunch();
    change({ type: "error", message: errorText(error) });
  };

  const openChannel = () =>
    openControlChannel({
      onMessage(message) {
        const event = eventOf(message);
        if (event === undefined) return;
        // Any message with a known event shows that the companion is alive, so the start is no
        // longer timed.
        stopWatchdog();
        change(event);
        if (event.type === "closing") void mainWindow.then(bringForward);
      },
      onDisconnect() {
        forgetLaunch();
        change({ type: "disconnected" });
      },
      onError: (error) => change({ type: "error", message: errorText(error) }),
    });

  const launch = ({ launchArguments }: ControlChannel) => {
    const child = program.start(program.executablePath, launchArguments);
    launched = child;
    // Once a companion is connected, the channel reports its end, and the exit of the launched
    // process says nothing about the state.
    const isAlone = () => child === launched && !channel?.isConnected();
    child.on("error", (error) => isAlone() && fail(error));
    child.on("exit", () => {
      if (isAlone()) change({ type: "ended" });
      // Must follow the check above, which compares with `launched`.
      if (child === launched) launched = undefined;
    });
    stopWatchdog();
    stopWatchdog = platform.clock.after(GAIJI_APP_START_WATCHDOG_MS, () => {
      if (now.state !== "starting") return;
      // Cleared before the kill, so that the exit it causes is not reported as `ended` ahead of
      // `overdue`.
      launched = undefined;
      child.kill();
      change({ type: "overdue" });
    });
  };

  const activateGaijiApp = async () => {
    if (isQuitting || now.state === "starting" || now.state === "closing") return;
    platform.allowOthersForward();
    if (now.state === "ready" && channel?.show()) return;
    // Comes before the first `await`, so that a second request during the checks meets the new
    // state.
    change({ type: "launch" });
    try {
      if (!platform.isWindows) throw new Error("外字アプリの起動はWindows専用です。");
      // The channel is opened once and kept for later launches, which get the same pipe and token.
      channel ??= await openChannel();
      await verifyGaijiExecutable(program.executablePath);
      // The program may have begun to end during the two waits above.
      if (!isQuitting) launch(channel);
    } catch (error) {
      fail(error);
    }
  };

  handle("gaijiAppBridge.activate", async () => {
    await activateGaijiApp();
    return gaijiAppSnapshot();
  });
  handle("gaijiAppBridge.getState", gaijiAppSnapshot);

  return () => {
    isQuitting = true;
    stopWatchdog();
    channel?.shutDown();
  };
}

function releasedProgram(): CompanionProgram {
  return {
    executablePath: gaijiExecutablePath(),
    sha256: GAIJI_APP_EXPECTED_SHA256,
    start: (path, launchArguments) => spawn(path, launchArguments, { stdio: "ignore", windowsHide: true }),
  };
}
