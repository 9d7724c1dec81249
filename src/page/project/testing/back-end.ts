/*
 * Puts three fake bridges on the global object and returns the record through which a test steers
 * and watches them. The bridges read that record at each call, so a test may change a path, an
 * error or a delay at any time. Project files live in a map by path, kept copies in a list, and
 * the answers to dialogs are taken from a queue. In the other direction, the page's listeners are
 * remembered so that the test can call them.
 */
import { vi } from "vitest";
import type { RecoveryPoint, ReplyTo, Request } from "#shared/bridge";
import { pause } from "../../base/painted";

/**
 * The text lies beside the point's own data, so listRecoveryPoints hands it out as well.
 */
type KeptCopy = RecoveryPoint & { readonly text: string };

/** The back end as a page test needs it: nothing is written anywhere, and its dialogs are answered from a list. */
export interface FakeBackEnd {
  /** Texts by path. */
  readonly files: Map<string, string>;
  /** The paths that the next dialogs give. Without one the user cancels. */
  readonly choices: string[];
  /** The names that the save dialog proposed. */
  readonly proposedNames: string[];
  /**
   * Requests that were kept, oldest first. One that the store refused is not in here.
   */
  readonly autosaves: Request<"protectionBridge.autosave">[];
  /**
   * Newest first, and replaceable by a test that needs copies from before.
   */
  points: KeptCopy[];
  /**
   * Follows setCurrentProject, and takes the place of the proposed name when the project is saved.
   */
  currentProject: string;
  initialPath: string;
  previousSessionUnclean: boolean;
  /** What is wrong with the disk of the protected store. */
  autosaveError: string;
  /** How long the protected store takes to write. */
  autosaveMs: number;
  /** Why no folder of the protected store opens. */
  revealError: string;
  /** Whether the page said that the window may close. */
  isCloseReady: boolean;
  /**
   * Does nothing until the page has registered its listener, and reaches only the one registered
   * last.
   */
  openFromOutside(filePath: string): void;
  prepareClose(): void;
}

/** Stands on the page's global object until `vi.unstubAllGlobals`. */
export function installBackEnd(): FakeBackEnd {
  let hearPath: (filePath: string) => void = () => {};
  let hearClose = () => {};
  const backEnd: FakeBackEnd = {
    files: new Map(),
    choices: [],
    proposedNames: [],
    autosaves: [],
    points: [],
    currentProject: "",
    initialPath: "",
    previousSessionUnclean: false,
    autosaveError: "",
    autosaveMs: 0,
    revealError: "",
    isCloseReady: false,
    // Looks up hearPath when called. Handing over hearPath itself would tie the record to the
    // empty function it holds now.
    openFromOutside: (filePath) => hearPath(filePath),
    prepareClose: () => hearClose(),
  };
  // Shared by the status and by the reply to an autosave, so both name the same places.
  const places = { autosavePath: "C:\\保護\\autosave-current.zkbackup", backupDirectory: "C:\\保護\\Backups" };
  const canceled = { ok: false, canceled: true } as const;
  const read = (filePath: string): ReplyTo<"fileBridge.readProjectPath"> => {
    const text = backEnd.files.get(filePath);
    return text === undefined
      ? { ok: false, error: "ファイルがありません。" }
      : { ok: true, filePath, folderPath: "C:\\案件", text };
  };
  // Uses up one choice per dialog. A chosen path without a text in files gives an error, which is
  // different from canceling.
  const choose = () => {
    const filePath = backEnd.choices.shift();
    return filePath === undefined ? canceled : read(filePath);
  };

  vi.stubGlobal("fileBridge", {
    getInitialOpenPath: async () => ({ ok: true, filePath: backEnd.initialPath }),
    onOpenProjectPath(listener) {
      hearPath = listener;
      // Unsubscribing has no effect: the listener stays until another takes its place.
      return () => {};
    },
    openProjectFile: async () => choose(),
    openJsonFile: async () => choose(),
    readProjectPath: async (filePath) => read(filePath),
    async saveProjectFile({ text, defaultFileName }) {
      // Noted before the choice is looked at, so the proposed name is there even if the user
      // cancels.
      backEnd.proposedNames.push(backEnd.currentProject || defaultFileName);
      const filePath = backEnd.choices.shift();
      if (filePath === undefined) return canceled;
      backEnd.files.set(filePath, text);
      return { ok: true, filePath, folderPath: "C:\\案件", convertedFromLegacy: false };
    },
    saveTextFile: async () => canceled,
    async setCurrentProject(filePath) {
      backEnd.currentProject = filePath;
      return { ok: true };
    },
    getProjectFolder: async () => ({ ok: true, folderPath: "C:\\案件" }),
  } satisfies Window["fileBridge"]);

  vi.stubGlobal("protectionBridge", {
    getStatus: async () => ({
      ok: true,
      currentProjectPath: backEnd.currentProject,
      ...places,
      lastAutosaveAt: "",
      lastBackupAt: "",
      previousSessionUnclean: backEnd.previousSessionUnclean,
      protectionMode: "Windowsユーザー保護",
      customExtension: ".zelkora",
      protectionKeyLost: false,
      protectionKeyQuarantinedPath: "",
    }),
    async autosave(request) {
      // The wait comes before the error is read, so an error that a test sets meanwhile still
      // makes this save fail.
      if (backEnd.autosaveMs > 0) await pause(backEnd.autosaveMs);
      if (backEnd.autosaveError !== "") return { ok: false, error: backEnd.autosaveError };
      backEnd.autosaves.push(request);
      const savedAt = new Date().toISOString();
      const { text, reason = "autosave", forceSnapshot = false } = request;
      // The request was added just above, so the first copy is backup-1.zkbackup and the second
      // backup-2.zkbackup. The ids stay distinct as long as a test does not shorten autosaves.
      const id = `backup-${backEnd.autosaves.length}.zkbackup`;
      backEnd.points.unshift({ id, type: "backup", savedAt, reason, size: text.length, text });
      // Tells only whether a snapshot was asked for; a copy was added to points in either case.
      return { ok: true, changed: true, backupCreated: forceSnapshot, savedAt, ...places };
    },
    listRecoveryPoints: async () => ({
      ok: true,
      points: backEnd.points,
      previousSessionUnclean: backEnd.previousSessionUnclean,
    }),
    async readRecoveryPoint(id) {
      const point = backEnd.points.find((each) => each.id === id);
      return point === undefined ? { ok: false, error: "復号できません。" } : { ok: true, ...point };
    },
    revealStorage: async () =>
      backEnd.revealError === "" ? { ok: true, error: "", path: "" } : { ok: false, error: backEnd.revealError },
  } satisfies Window["protectionBridge"]);

  vi.stubGlobal("lifecycleBridge", {
    onPrepareClose(listener) {
      hearClose = listener;
      return () => {};
    },
    closeReady() {
      backEnd.isCloseReady = true;
    },
  } satisfies Window["lifecycleBridge"]);
  return backEnd;
}
