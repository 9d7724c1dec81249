/*
 * Puts the back end together around one window: it claims the instance, registers the services,
 * opens the window and settles `ended` once the close handshake is through. The services are
 * registered before the window exists and reach it through the promise `mainWindow`, while the
 * bridge carries the page's requests to their handlers. Both ways of closing, by the user and by
 * `requestClose`, run through the same function. A window that vanishes without either ends the
 * program as unclean.
 */
import { type BackEnd, createBackEndBridge } from "./bridge";
import { createCloseHandshake } from "./close";
import { serveCompanion } from "./companion/control";
import { contextMenu } from "./context-menu";
import { serveEudcFont } from "./eudc-font";
import { serveOutputFiles } from "./files/output";
import { servePdfExport, sweepPrintTempDirectory } from "./files/pdf";
import { serveProjectFiles } from "./files/project";
import { createProjectFolder, type ProjectFolder } from "./files/user-settings";
import { bringForward, serveFocusRecovery } from "./focus";
import { createHandOver, extractProjectPath } from "./hand-over";
import { attachJapaneseImeAutoOn, serveInputMethod } from "./input-method";
import { servePersonIndex } from "./person-index/handlers";
import type { Launch, Platform, ProgramWindow, WindowOptions } from "./platform/platform";
import { serveAutosave } from "./protection/autosave";
import { createProtectedFiles } from "./protection/envelope";
import { createProtectionKeys } from "./protection/key";
import { initializeSessionMarker, markSessionCleanSync } from "./protection/session";
import { composeMainWindowTitle, readConsentUserName } from "./title";
import { attachWindowStatePersistence, MINIMUM_SIZE, readWindowStateSync } from "./window-state";

export interface StartOptions {
  readonly launch: Launch;
  /** The HTML file that the window shows. */
  readonly page: string;
}

export interface Program {
  /** As if the user closed the window. */
  requestClose(): void;
  /** Whether the page was ready for the end and every file is written. */
  readonly ended: Promise<boolean>;
}

/** Opens the program. When it runs already, that one takes over what this launch names, and there is no program here. */
export async function startProgram(platform: Platform, { launch, page }: StartOptions): Promise<Program | undefined> {
  // Stays pending when the window cannot be opened, so whatever awaits `mainWindow` then goes no
  // further.
  const opened = later<ProgramWindow>();
  const mainWindow = opened.promise;
  // A notice sent before the window is there waits on the promise and goes out once it resolves,
  // in the order of the calls.
  const tellPage: ProgramWindow["notify"] = (name, ...payload) =>
    void mainWindow.then((window) => window.notify(name, ...payload));
  const bridge = createBackEndBridge();
  const projects = createHandOver(tellPage);

  // The callback can run while this start is still under way. The path is handed over at once, and
  // bringing the window forward waits until there is one.
  const isFirst = await platform.claimInstance(launch, async (laterLaunch) => {
    projects.sendProjectOpenPath(extractProjectPath(laterLaunch.commandLine, laterLaunch.folder));
    await bringForward(await mainWindow);
  });
  if (!isFirst) return undefined;
  // The first entry is the program itself. With `["q4.exe", "山田.zelkora"]` only the second is
  // looked at, and it is resolved against the folder of the launch.
  projects.sendProjectOpenPath(extractProjectPath(launch.commandLine.slice(1), launch.folder));

  const backEnd: BackEnd = { platform, mainWindow, projects, handle: bridge.handle };
  // Must come after the claim. A second launch that got this far would read the running program's
  // marker, which says `cleanExit: false`, take it for a crash and overwrite it.
  const { previousSessionUnclean } = initializeSessionMarker(platform);
  const keys = createProtectionKeys(platform);
  const protectedFiles = createProtectedFiles(keys, platform.clock);
  const folder = createProjectFolder(platform);
  serveProjectPaths(backEnd, folder);
  serveProjectFiles(backEnd, folder);
  serveOutputFiles(backEnd, folder);
  servePdfExport(backEnd, folder);
  // Not awaited, so the sweep does not hold up the window.
  void sweepPrintTempDirectory(platform);
  const pageIsLost = serveAutosave(backEnd, { keys, files: protectedFiles, previousSessionUnclean });
  servePersonIndex(backEnd, keys, protectedFiles);
  serveEudcFont(backEnd);
  serveFocusRecovery(backEnd);
  serveInputMethod(backEnd);
  const shutdownGaijiAppForZelkoraExit = serveCompanion(backEnd);

  const ended = later<boolean>();
  // The last steps of the program, where `clean` tells whether the page reported that it was
  // ready. `ended` resolves after `platform.end()`, so whoever awaits it may start again on the
  // same platform.
  const close = createCloseHandshake(platform.clock, tellPage, async (clean) => {
    platform.beginEnd();
    shutdownGaijiAppForZelkoraExit();
    // After an unclean end the marker keeps the `cleanExit: false` from the start, and the next
    // run reports it.
    if (clean) markSessionCleanSync(platform);
    await (await mainWindow).close();
    await platform.end();
    ended.resolve(clean);
  });
  bridge.handle("lifecycleBridge.closeReady", () => void close.finalizeSafeWindowClose(true));

  const window = await openMainWindow(platform, page, {
    operations: bridge.available(),
    answer: bridge.answer,
    // Listening for project paths stands for a page that is up. When it stops, paths have nobody
    // to go to and the autosave is told that the page is lost.
    listens(name, listening) {
      if (name !== "fileBridge.onOpenProjectPath") return;
      projects.pageListens(listening);
      if (!listening) pageIsLost();
    },
  }).catch((error) => {
    // Without a window no work is lost, and the next start need not offer to bring any back.
    if (!previousSessionUnclean) markSessionCleanSync(platform);
    // After an unclean run the marker stays as it is, so the next start still reports that run.
    // The caller gets the original error.
    throw error;
  });
  attachJapaneseImeAutoOn(window, platform);
  const saveWindowState = attachWindowStatePersistence(window, platform);
  const requestClose = () => {
    // The page is about to save and go: it would lose the project of a later launch.
    platform.beginEnd();
    // Saved while the window is still there to give its placement, and before the page is asked,
    // which may take a while.
    saveWindowState();
    close.requestClose();
  };
  window.on("closeRequest", requestClose);
  window.on("closed", () => void close.finalizeSafeWindowClose(false));
  // Lets go of the notices and later launches that were waiting. The listeners for closing are
  // attached by now.
  opened.resolve(window);
  // The window opened under the plain title; the recorded name is added here.
  window.setTitle(composeMainWindowTitle(readConsentUserName(platform)));

  return { requestClose, ended: ended.promise };
}

function openMainWindow(platform: Platform, page: string, bridge: WindowOptions["bridge"]): Promise<ProgramWindow> {
  // What remains in `size` once the other two are taken out is the width and height.
  const { position, maximized, ...size } = readWindowStateSync(platform);
  return platform.openWindow({
    page,
    title: composeMainWindowTitle(""),
    backgroundColor: "#f4f6f9",
    size,
    position,
    minimumSize: MINIMUM_SIZE,
    maximized,
    bridge,
    contextMenu,
  });
}

/** The page says which project it has open: a path that is handed over does not count until then. */
function serveProjectPaths({ projects, handle }: BackEnd, folder: ProjectFolder): void {
  handle("fileBridge.getInitialOpenPath", () => ({ ok: true, filePath: projects.takeWaitingPath() }));
  handle("fileBridge.setCurrentProject", async ({ filePath }) => {
    projects.setCurrentProjectPath(filePath);
    // Uses the path as `projects` holds it now rather than the raw argument. An empty path means
    // no project and leaves the remembered folder alone.
    if (filePath !== "") await folder.rememberProjectFolderForFile(projects.currentProjectPath());
    return { ok: true };
  });
  handle("fileBridge.clearCurrentProject", () => {
    projects.setCurrentProjectPath("");
    return { ok: true };
  });
}

/** A promise that is settled from outside. */
function later<Value>(): { promise: Promise<Value>; resolve(value: Value): void } {
  // The executor of a promise runs at once, so `resolve` is set before the function returns; hence
  // the `!`. There is no way to reject: a failure leaves the promise pending.
  let resolve!: (value: Value) => void;
  const promise = new Promise<Value>((settle) => {
    resolve = settle;
  });
  return { promise, resolve };
}
