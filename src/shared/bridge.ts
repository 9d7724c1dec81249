import type {
  KosekiStatus,
  PersonIndexCaseSummary,
  PersonIndexGroupSummary,
  PersonIndexProgressItem,
  PersonIndexRegistrationRow,
  StoredPersonIndexRecord,
} from "./person-index";

/** What the page can ask of the back end: the record that is sent, and the reply. */
export interface Requests {
  "fileBridge.saveTextFile": Ask<
    { defaultFileName: string; text: string; openAfterSave?: boolean },
    DialogReply<SavedOutput>
  >;
  "fileBridge.saveBinaryFile": Ask<
    { defaultFileName: string; base64: string; openAfterSave?: boolean },
    DialogReply<SavedOutput>
  >;
  "fileBridge.openJsonFile": Ask<None, DialogReply<{ filePath: string; text: string }>>;
  "fileBridge.saveProjectFile": Ask<
    { defaultFileName: string; text: string },
    DialogReply<{ filePath: string; folderPath: string; convertedFromLegacy: boolean }>
  >;
  "fileBridge.openProjectFile": Ask<None, DialogReply<ProjectText>>;
  "fileBridge.readProjectPath": Ask<{ filePath: string }, Reply<ProjectText>>;
  /** Gives the path that waits for the page once, later the empty text. */
  "fileBridge.getInitialOpenPath": Ask<None, Reply<{ filePath: string }>>;
  /** Tells which project the page has open: a path read or saved in this run, or the empty text for none. */
  "fileBridge.setCurrentProject": Ask<{ filePath: string }, Reply>;
  "fileBridge.clearCurrentProject": Ask<None, Reply>;
  "fileBridge.getProjectFolder": Ask<None, Reply<{ folderPath: string }>>;
  /** A cancel names the folder that stays in force. */
  "fileBridge.chooseProjectFolder": Ask<None, DialogReply<{ folderPath: string }, { folderPath: string }>>;

  /** The only request that rejects: when the folders of the protected store cannot be made. */
  "protectionBridge.getStatus": Ask<None, { ok: true } & ProtectionStatus>;
  "protectionBridge.autosave": Ask<
    { text: string; reason?: string; forceSnapshot?: boolean },
    Reply<{
      changed: boolean;
      backupCreated: boolean;
      savedAt: string;
      autosavePath: string;
      backupDirectory: string;
    }>
  >;
  "protectionBridge.listRecoveryPoints": Ask<
    None,
    Reply<{ points: readonly RecoveryPoint[]; previousSessionUnclean: boolean }, { points: readonly [] }>
  >;
  "protectionBridge.readRecoveryPoint": Ask<{ id: string }, Reply<{ text: string; savedAt: string; reason: string }>>;
  "protectionBridge.revealStorage": Ask<{ kind: "root" | "backup" }, RevealReply>;

  "personIndexBridge.getStatus": Ask<
    None,
    Reply<{
      count: number;
      caseCount: number;
      updatedAt: string;
      filePath: string;
      directory: string;
      currentProjectPath: string;
    }>
  >;
  "personIndexBridge.registerCase": Ask<
    {
      caseId: string;
      caseName: string;
      people: readonly PersonIndexRegistrationRow[];
      sourceFilePath?: string;
      sourceFileName?: string;
      confirmCaseNameChange?: boolean;
      confirmRemoval?: boolean;
      kosekiStatus?: KosekiStatus;
    } & CaseFields,
    | Reply<{ added: number; updated: number; skipped: number; removed: number } & IndexState>
    | Condition<"CASE_NAME_MISMATCH", { existingCaseNames: readonly string[] }>
    | Condition<
        "WILL_REMOVE_PEOPLE",
        { removeCount: number; removePeople: readonly { personId: string; name: string }[] }
      >
  >;
  "personIndexBridge.search": Ask<
    { query?: string; field?: string; offset?: number; limit?: number },
    Reply<
      Slice & { results: readonly StoredPersonIndexRecord[]; updatedAt: string },
      { total: number; results: readonly [] }
    >
  >;
  "personIndexBridge.listCases": Ask<
    {
      query?: string;
      offset?: number;
      limit?: number;
      /** A filter acts by being there; an empty one selects the cases without a value. */
      filterFiscalYear?: string;
      filterGroupName?: string;
      filterProgress?: string;
    },
    Reply<
      Slice & {
        totalCases: number;
        cases: readonly PersonIndexCaseSummary[];
        globalMemo: string;
        updatedAt: string;
      },
      { total: number; totalCases: number; cases: readonly [] }
    >
  >;
  "personIndexBridge.listGroups": Ask<
    None,
    Reply<
      { groups: readonly PersonIndexGroupSummary[]; totalCases: number },
      { groups: readonly []; totalCases: number }
    >
  >;
  "personIndexBridge.listProgress": Ask<
    None,
    Reply<{ items: readonly PersonIndexProgressItem[]; totalCases: number }, { items: readonly []; totalCases: number }>
  >;
  /** With neither year nor group name, all cases are exported. */
  "personIndexBridge.exportGroup": Ask<
    { fiscalYear?: string; groupName?: string; password?: string },
    Reply<{ filePath: string; caseCount: number; recordCount: number; encrypted: boolean }> | Canceled
  >;
  /** The first call lets the user choose a file. Its answer may name a condition and that file, for the next call. */
  "personIndexBridge.importGroup": Ask<
    { filePath?: string; password?: string; confirmReplace?: boolean },
    | Reply<{ added: number; updated: number; globalMemoImported: boolean; total: number; filePath: string }>
    | Condition<"PASSWORD_REQUIRED", { filePath: string }>
    | Condition<"WILL_REPLACE", { filePath: string } & ReplacedByImport>
    | Canceled
  >;
  "personIndexBridge.deleteGroup": Ask<
    { fiscalYear: string; groupName: string },
    Reply<{ deleted: number; deletedCases: number; total: number; filePath: string }> | NotFound
  >;
  "personIndexBridge.deleteRecord": Ask<
    { caseId: string; personId: string },
    Reply<{ deleted: number } & IndexState> | NotFound
  >;
  "personIndexBridge.deleteCase": Ask<{ caseId: string }, Reply<{ deleted: number } & IndexState> | NotFound>;
  "personIndexBridge.updateCaseMemo": Ask<
    { caseId: string; memo: string } & CaseFields,
    Reply<{ caseId: string; memo: string; filePath: string; updatedAt: string } & Required<CaseFields>> | NotFound
  >;
  "personIndexBridge.updateGlobalMemo": Ask<
    { memo: string },
    Reply<{ memo: string; filePath: string; updatedAt: string }>
  >;
  "personIndexBridge.exportCsv": Ask<
    { query?: string; field?: string },
    DialogReply<{ filePath: string; count: number }>
  >;
  "personIndexBridge.revealStorage": Ask<None, RevealReply>;
  "personIndexBridge.revealSource": Ask<{ filePath: string }, Reply<{ filePath: string }>>;

  /** Says that the window may close now. Nothing comes back. */
  "lifecycleBridge.closeReady": Ask<None, void>;
  "pdfBridge.exportPreviewPdf": Ask<{ defaultFileName: string; html: string }, DialogReply<SavedOutput>>;
  "windowBridge.refocusMain": Ask<{ hardReset?: boolean }, { ok: boolean; error?: string }>;
  "imeBridge.setJapanese": Ask<None, { ok: boolean; error?: string }>;
  "eudcBridge.getFont": Ask<
    None,
    { ok: true; available: true; dataUrl: string; size: number; mtimeMs: number } | { ok: false; available: false }
  >;
  "gaijiAppBridge.activate": Ask<None, GaijiAppSnapshot>;
  "gaijiAppBridge.getState": Ask<None, GaijiAppSnapshot>;
}

/** What the back end tells the page, named after the operation that listens to it. */
export interface Notices {
  /** The absolute path of a project file that the page should open. */
  "fileBridge.onOpenProjectPath": [filePath: string];
  "lifecycleBridge.onPrepareClose": [];
  "gaijiAppBridge.onState": [snapshot: GaijiAppSnapshot];
}

export type RequestName = keyof Requests;
export type NoticeName = keyof Notices;
export type Request<Name extends RequestName> = Requests[Name]["request"];
export type ReplyTo<Name extends RequestName> = Requests[Name]["reply"];

/** How an operation is called on the page and carried out in the back end. */
export interface OperationRule {
  /**
   * "options": a record, an empty one if missing. "listener": a function that hears a notice.
   * Any other text: a single value, sent under this name. None: nothing is sent.
   */
  readonly takes?: string;
  /** Sent when the single value is missing or empty. */
  readonly otherwise?: string;
  /** Every reply says whether the user `canceled` a dialog, also when nobody did. */
  readonly dialog?: true;
  /** Starts only after every earlier queued operation has ended. */
  readonly queued?: true;
  /** The page waits for no reply. */
  readonly oneWay?: true;
  /** An error reaches the page as a rejection. */
  readonly rejects?: true;
  /** What a reply carries beside the error. */
  readonly onError?: Readonly<Record<string, unknown>>;
}

/** What of the user's own an import would mix up or replace. */
export interface ReplacedByImport {
  cases: readonly ReplacedCase[];
  globalMemo: boolean;
}

/** Its memo, group or progress give way, unless one of the last two says more. */
export interface ReplacedCase {
  caseId: string;
  existingCaseNames: readonly string[];
  /** Others, which the case has in the file. */
  newCaseNames: readonly string[];
  /** What was registered here would go back to something older. */
  isNewerHere?: true;
}

/** All operations of the nine bridge objects. Both sides are made from this table. */
export const operations = {
  "fileBridge.saveTextFile": { takes: "options", dialog: true },
  "fileBridge.saveBinaryFile": { takes: "options", dialog: true },
  "fileBridge.openJsonFile": { dialog: true },
  "fileBridge.saveProjectFile": { takes: "options", dialog: true },
  "fileBridge.openProjectFile": { dialog: true },
  "fileBridge.readProjectPath": { takes: "filePath" },
  "fileBridge.getInitialOpenPath": {},
  "fileBridge.setCurrentProject": { takes: "filePath" },
  "fileBridge.clearCurrentProject": {},
  "fileBridge.getProjectFolder": {},
  "fileBridge.chooseProjectFolder": { dialog: true },
  "fileBridge.onOpenProjectPath": { takes: "listener" },

  "protectionBridge.getStatus": { rejects: true },
  "protectionBridge.autosave": { takes: "options" },
  "protectionBridge.listRecoveryPoints": { onError: { points: [] } },
  "protectionBridge.readRecoveryPoint": { takes: "id" },
  "protectionBridge.revealStorage": { takes: "kind", otherwise: "root" },

  "personIndexBridge.getStatus": {},
  "personIndexBridge.registerCase": { takes: "options", queued: true },
  "personIndexBridge.search": { takes: "options", onError: { total: 0, results: [] } },
  "personIndexBridge.listCases": { takes: "options", onError: { total: 0, totalCases: 0, cases: [] } },
  "personIndexBridge.listGroups": { onError: { groups: [], totalCases: 0 } },
  "personIndexBridge.listProgress": { onError: { items: [], totalCases: 0 } },
  "personIndexBridge.exportGroup": { takes: "options", queued: true },
  "personIndexBridge.importGroup": { takes: "options", queued: true },
  "personIndexBridge.deleteGroup": { takes: "options", queued: true },
  "personIndexBridge.deleteRecord": { takes: "options", queued: true },
  "personIndexBridge.deleteCase": { takes: "options", queued: true },
  "personIndexBridge.updateCaseMemo": { takes: "options", queued: true },
  "personIndexBridge.updateGlobalMemo": { takes: "options", queued: true },
  "personIndexBridge.exportCsv": { takes: "options", dialog: true },
  "personIndexBridge.revealStorage": {},
  "personIndexBridge.revealSource": { takes: "filePath", otherwise: "" },

  "lifecycleBridge.onPrepareClose": { takes: "listener" },
  "lifecycleBridge.closeReady": { oneWay: true },
  "pdfBridge.exportPreviewPdf": { takes: "options", dialog: true },
  "windowBridge.refocusMain": { takes: "options" },
  "imeBridge.setJapanese": {},
  "eudcBridge.getFont": {},
  "gaijiAppBridge.activate": {},
  "gaijiAppBridge.getState": {},
  "gaijiAppBridge.onState": { takes: "listener" },
} as const satisfies Record<RequestName | NoticeName, OperationRule>;

/**
 * The nine objects on the page's global object. They are all there when the program runs, and none without a back end.
 * An operation that the back end cannot serve is absent.
 */
export type BridgeObjects = {
  readonly [Owner in ObjectName]: {
    readonly [Name in Extract<OperationName, `${Owner}.${string}`> as MemberOf<Name>]?: Operation<Name>;
  };
};

interface ProtectionStatus {
  currentProjectPath: string;
  autosavePath: string;
  backupDirectory: string;
  lastAutosaveAt: string;
  lastBackupAt: string;
  previousSessionUnclean: boolean;
  protectionMode: string;
  customExtension: string;
  protectionKeyLost: boolean;
  protectionKeyQuarantinedPath: string;
}

export interface RecoveryPoint {
  /** The bare file name. */
  id: string;
  type: "autosave" | "backup";
  savedAt: string;
  reason: string;
  size: number;
}

export interface GaijiAppSnapshot {
  state: "idle" | "starting" | "ready" | "closing";
  /** Each new error has a higher `id`. */
  error: { id: number; message: string } | null;
}

declare global {
  interface Window extends Partial<BridgeObjects> {}
}

interface Ask<Sent, Answer> {
  request: Sent;
  reply: Answer;
}

type None = Record<never, never>;

/** `error` is a text for the user. `Also` stands beside it. */
type Reply<Done = None, Also = None> = ({ ok: true; canceled?: false } & Done) | (Failed & Also);

/** `AtCancel` stands in the reply when the user closed the dialog without choosing. */
type DialogReply<Done, AtCancel = None> = Reply<Done> | (Canceled & AtCancel);

interface Failed {
  ok: false;
  canceled?: false;
  code?: undefined;
  error: string;
}

interface Canceled {
  ok: false;
  canceled: true;
  code?: undefined;
  error?: undefined;
}

/** Something that the page decides on. */
type Condition<Code extends string, Details> = { ok: false; canceled?: false; code: Code; error?: string } & Details;

type NotFound = Condition<"NOT_FOUND", { error: string }>;

/** `path` is the folder, also when it could not be opened. */
type RevealReply = { ok: true; error: ""; path: string } | { ok: false; error: string; path?: string };

interface SavedOutput {
  filePath: string;
  /** Why the saved file did not open afterwards; empty if it did or was not to. */
  openError: string;
}

interface ProjectText {
  filePath: string;
  folderPath: string;
  text: string;
}

/** Each acts by being there. */
interface CaseFields {
  fiscalYear?: string;
  groupName?: string;
  progress?: string;
}

/** The index after a change; `total` counts all its records. */
interface IndexState {
  total: number;
  filePath: string;
  updatedAt: string;
}

interface Slice {
  total: number;
  offset: number;
  limit: number;
}

type OperationName = RequestName | NoticeName;
type ObjectName = OperationName extends `${infer Owner}.${string}` ? Owner : never;
type MemberOf<Name extends string> = Name extends `${string}.${infer Member}` ? Member : never;

type Operation<Name extends OperationName> = Name extends NoticeName
  ? (listener: (...payload: Notices[Name]) => void) => () => void
  : Name extends RequestName
    ? (...values: Values<Name>) => (typeof operations)[Name] extends { oneWay: true } ? void : Promise<ReplyTo<Name>>
    : never;

type Values<Name extends RequestName> = (typeof operations)[Name] extends { takes: infer Taken }
  ? Taken extends "options"
    ? None extends Request<Name>
      ? [options?: Request<Name>]
      : [options: Request<Name>]
    : (typeof operations)[Name] extends { otherwise: string }
      ? [value?: Request<Name>[Taken & keyof Request<Name>]]
      : [value: Request<Name>[Taken & keyof Request<Name>]]
  : [];
