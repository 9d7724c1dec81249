import type { FileDialog, InputMethod, ProtectedStorage, Rectangle } from "./platform";

/** What Windows and Linux have each in their own way. */
export interface System {
  readonly isWindows: boolean;
  /** Where programs keep the data of this user. */
  readonly dataFolder: string;
  documentsFolder(): string;
  workAreas(): readonly Rectangle[];
  userRegistryText(key: string, valueName: string): string;
  readonly protectedStorage: ProtectedStorage;

  /** Where the running program for these user data listens to later launches. `name` is unknown to other users. */
  instanceAddress(userData: string, name: string): string;
  /** Lets another program come forward, although the user is busy in this one. */
  allowOthersForward(): void;

  openPath(path: string): Promise<string>;
  showInFolder(filePath: string): Promise<string>;
  /** Gives the chosen path, or the empty text. */
  showDialog(request: DialogRequest): Promise<string>;
  /** Tells the user why the program does not start, where nobody would see that on a terminal. */
  showStartError(text: string): Promise<void>;
  /** The window of a browser, where the system lets others reach it. */
  windowOf(browserProcess: number): SystemWindow | undefined;
}

export interface DialogRequest {
  readonly kind: "save" | "open" | "folder";
  /** Without filters for a folder. */
  readonly dialog: FileDialog;
  /** Its window owns the dialog. */
  readonly browserProcess: number;
}

export interface SystemWindow {
  hasFocus(): boolean;
  focus(): void;
  moveToTop(): void;
  blur(): void;
  inputMethod(): InputMethod | undefined;
}

/** For systems without a storage of their own. */
export const noProtectedStorage: ProtectedStorage = {
  isAvailable: () => false,
  encrypt: refuse,
  decrypt: refuse,
};

function refuse(): never {
  throw new Error("このコンピューターでは、利用者ごとの保護領域を使用できません。");
}
