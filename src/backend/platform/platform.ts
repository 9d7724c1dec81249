import type { NoticeName, Notices, RequestName } from "#shared/bridge";

/** All that the back end knows of the desktop. */
export interface Platform {
  readonly isWindows: boolean;
  /** The program's own version, such as "4.0.0". */
  readonly version: string;
  readonly folders: Folders;
  readonly clock: Clock;
  readonly protectedStorage: ProtectedStorage;

  /**
   * Makes this the one running program for these user data. False when another one runs: that has received `launch` by then,
   * and this program ends. True otherwise: `onLaterLaunch` hears every later launch.
   */
  claimInstance(launch: Launch, onLaterLaunch: (launch: Launch) => void): Promise<boolean>;
  /** Rejects with a text for the user when no window can be opened. */
  openWindow(options: WindowOptions): Promise<ProgramWindow>;
  /** The displays without their task bars, in the units of window bounds. Empty when they are not known. */
  workAreas(): readonly Rectangle[];

  /** Lets another program come forward, although the user is busy in this one. */
  allowOthersForward(): void;
  /** Opens a file or folder with the program that the system has for it. Gives the system's error, or the empty text. */
  openPath(path: string): Promise<string>;
  /** Shows a file in its folder, selected where that is possible. Gives the system's error, or the empty text. */
  showInFolder(filePath: string): Promise<string>;
  /**
   * Opens an HTML file in a hidden page that reaches neither a network nor another file, runs `prepare` there with `sent`,
   * and prints. `prepare` uses nothing from outside itself; `prepared` is what it returned.
   */
  printToPdf<Sent, Prepared>(
    htmlFile: string,
    prepare: (sent: Sent) => Promise<Prepared>,
    sent: Sent,
  ): Promise<{ pdf: Uint8Array; prepared: Prepared }>;
  /** A text below the user's own branch of the registry, variables in it not expanded. Empty when there is none. */
  userRegistryText(key: string, valueName: string): string;

  /** From now on a later launch waits until this program is gone, and then opens by itself. */
  beginEnd(): void;
  /** Gives the instance up and ends what still runs. The last call of a program. */
  end(): Promise<void>;
}

/** Absolute paths; `documents` is empty when the system names none. */
export interface Folders {
  /** The program's own data of this user. It exists. */
  readonly userData: string;
  readonly documents: string;
  readonly home: string;
}

export interface Clock {
  /** Milliseconds since 1970. */
  now(): number;
  /** Runs `action` once, later. The function that it returns prevents that. */
  after(milliseconds: number, action: () => void): () => void;
}

/** Encrypts for the user who is logged in. Both functions throw when that fails. */
export interface ProtectedStorage {
  /** Whether a text can be encrypted and read back now. */
  isAvailable(): boolean;
  encrypt(text: string): Uint8Array;
  decrypt(data: Uint8Array): string;
}

export interface Launch {
  /** The whole command line, the executable first. */
  readonly commandLine: readonly string[];
  /** Where it was given: relative paths start here. */
  readonly folder: string;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Rectangle extends Size {
  readonly x: number;
  readonly y: number;
}

export interface WindowOptions {
  /** The HTML file that the window shows as long as it lives. */
  readonly page: string;
  readonly title: string;
  readonly backgroundColor: string;
  readonly size: Size;
  /** None: the desktop places the window. */
  readonly position?: { readonly x: number; readonly y: number };
  readonly minimumSize: Size;
  /** From the first moment. `size` and `position` then say what un-maximising leads to. */
  readonly maximized: boolean;
  readonly bridge: PageBridge;
  /** The menu for a right click that the page leaves alone. No entries: no menu. */
  contextMenu(click: ContextClick): readonly MenuEntry[];
}

export interface PageBridge {
  /** The operations that the page gets. */
  readonly operations: readonly (RequestName | NoticeName)[];
  /** Answers a request with plain data. A rejection reaches the page as one. */
  answer(name: RequestName, request: unknown): Promise<unknown>;
  /** Hears when the page begins to listen to a notice, and when nobody there listens any more. */
  listens(name: NoticeName, listening: boolean): void;
}

export interface ContextClick {
  readonly editable: boolean;
  /** The selected text as it is, white space included. */
  readonly selection: string;
  readonly canCut: boolean;
  readonly canCopy: boolean;
  readonly canPaste: boolean;
}

export type MenuEntry =
  | "separator"
  | {
      readonly label: string;
      readonly command: "cut" | "copy" | "paste" | "selectAll";
      readonly enabled: boolean;
    };

/**
 * - "move": moved or resized in its normal state.
 * - "maximize": maximised, or no longer so.
 * - "focus": the window has got the keyboard focus.
 * - "closeRequest": the user wants to close it. It stays open until `close` is called.
 * - "closed": it is gone, for whatever reason. The last event.
 */
export type WindowEvent = "move" | "maximize" | "focus" | "closeRequest" | "closed";

/** Once the window is gone, its functions do nothing and answer false or the empty text. */
export interface ProgramWindow {
  on(event: WindowEvent, listener: () => void): void;
  /** Exact whenever an event is heard, otherwise up to a second old. Undefined when the window is gone. */
  placement(): Placement | undefined;
  setTitle(title: string): void;
  /** Closes the window at once and asks nobody. */
  close(): Promise<void>;
  /** Tells the page something. A notice to which nobody listens is lost. */
  notify<Name extends NoticeName>(name: Name, ...payload: Notices[Name]): void;

  /** Shows a minimised window again; any other stays as it is. */
  restore(): Promise<void>;
  /** Brings the window forward and gives it the keyboard focus. */
  focus(): Promise<void>;
  moveToTop(): Promise<void>;
  /** Gives the keyboard focus to the page inside the window, without touching the window. */
  focusPage(): Promise<void>;
  /** Takes the keyboard focus away while the window stays in front. The next `focus` gives it back to the same field. */
  blur(): Promise<void>;
  hasFocus(): Promise<boolean>;
  pageHasFocus(): Promise<boolean>;
  /** The input method of the field that has the focus, if one can be reached. */
  inputMethod(): InputMethod | undefined;

  /** Each dialog belongs to the window and gives an absolute path, or the empty text when the user cancelled. */
  chooseSaveFile(dialog: FileDialog): Promise<string>;
  chooseOpenFile(dialog: FileDialog): Promise<string>;
  chooseFolder(dialog: FolderDialog): Promise<string>;
  /** Asks a question on the page; `cancel` has the focus. Whatever prevents an answer counts as `cancel`. */
  confirm(question: Question): Promise<boolean>;
}

export interface Placement {
  readonly state: "normal" | "maximized" | "minimized";
  /** Where the window is in its normal state, or was last. */
  readonly normalBounds: Rectangle;
}

export interface InputMethod {
  setOpen(open: boolean): void;
  /** The bits of the conversion mode, if they can be read. */
  conversionMode(): number | undefined;
  setConversionMode(mode: number): void;
}

export interface FolderDialog {
  readonly title: string;
  /** The button that confirms; the system's own text if missing. */
  readonly buttonText?: string;
  /** The folder where the dialog starts; for a save dialog the proposed file in it. */
  readonly path: string;
}

/** A save dialog asks by itself before it gives the path of an existing file, and lets the user make folders. */
export interface FileDialog extends FolderDialog {
  readonly filters: readonly FileFilter[];
}

export interface FileFilter {
  readonly name: string;
  /** Without a dot; "*" for every file. */
  readonly extensions: readonly string[];
}

export interface Question {
  readonly title: string;
  readonly message: string;
  readonly confirm: string;
  readonly cancel: string;
}
