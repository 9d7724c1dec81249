/*
 * Hands one task to the Windows shell in a Node process made for that task alone, and gives back
 * its answer. `askShell` starts the process with the source text of `carryOut` as its script,
 * sends the task over the message channel and waits for one reply. In the new process `carryOut`
 * turns the task into calls of the shell and answers with a result or the text of an error.
 * Failures inside are thrown as errors and meet in one place, where they become that answer.
 */
import { spawn } from "node:child_process";
import { createRequire } from "node:module";
import type { FileDialog } from "./platform";
import type { DialogRequest } from "./system";

export type ShellTask =
  | { readonly kind: "open" | "show"; readonly path: string }
  | {
      readonly kind: "dialog";
      readonly mode: DialogRequest["kind"];
      readonly dialog: FileDialog;
      /** The handle of the window that owns the dialog; 0 for none. */
      readonly owner: number;
    };

type Answer = { readonly result: string } | { readonly error: string };

/**
 * Asks something of the Windows shell. Each task has a process of its own: a dialog blocks its thread, and the shell loads
 * extensions of other makers. Gives the path chosen in a dialog, otherwise the empty text.
 */
export function askShell(task: ShellTask): Promise<string> {
  // Resolved here, because a script given with -e looks for modules from its working directory.
  const koffi = createRequire(import.meta.url).resolve("koffi");
  // The function travels as source text, so imports and constants of this module do not exist
  // where it runs. The path is quoted as JSON because its backslashes would otherwise be read as
  // escapes.
  const script = `(${carryOut})(require(${JSON.stringify(koffi)}))`;
  const child = spawn(process.execPath, ["-e", script], {
    stdio: ["ignore", "ignore", "ignore", "ipc"],
    windowsHide: true,
  });
  child.send(task);
  // The first event settles the promise. "close" also follows a good answer, and its reject has no
  // effect by then; it counts only when the process ended without answering.
  return new Promise((resolve, reject) => {
    child.on("message", (answer: Answer) =>
      "error" in answer ? reject(new Error(answer.error)) : resolve(answer.result),
    );
    child.on("error", reject);
    // Not "exit": the answer may still be on its way then.
    child.on("close", (code) => reject(new Error(`Windows の画面を開けませんでした。(${code})`)));
  });
}

/** Runs in the process of the task and uses nothing from outside itself. */
function carryOut(koffi: typeof import("koffi")): void {
  const library = (name: string) => koffi.load(`${process.env.SystemRoot}\\System32\\${name}`);
  const ole32 = library("ole32.dll");
  const shell32 = library("shell32.dll");
  const user32 = library("user32.dll");
  const kernel32 = library("kernel32.dll");

  // Results arrive as signed 32-bit numbers, so the constant is made signed too: 0x800704c7
  // becomes -2147023673. Without that the comparison with the outcome would never match.
  const CANCELED = 0x800704c7 | 0;
  const textOf = (code: number) => {
    const FROM_SYSTEM = 0x1200;
    const format = kernel32.func(
      "uint32 FormatMessageW(uint32, void *, uint32, uint32, _Out_ uint16 *, uint32, void *)",
    );
    const text = Buffer.alloc(1024);
    // The size counts UTF-16 units, not bytes: 1024 bytes are 512 units. A length of 0 means that
    // Windows has no text for the code, and the code itself is shown in hexadecimal.
    const length = format(FROM_SYSTEM, null, code >>> 0, 0, text, text.length / 2, null);
    return text.toString("utf16le", 0, length * 2).trim() || `0x${(code >>> 0).toString(16)}`;
  };
  // Negative results are failures; zero and positive ones are kinds of success and pass.
  const check = (code: number) => {
    if (code < 0) throw new Error(textOf(code));
  };
  const guid = (text: string) => {
    // In memory the first three groups of a GUID have their lowest byte first, the rest stays in
    // order: "dc1c5a9c-e88a-…" becomes 9c 5a 1c dc 8a e8 and so on.
    const [first = "", second = "", third = "", ...rest] = text.split("-");
    const reversed = [first, second, third].map((part) => Buffer.from(part, "hex").reverse());
    return Buffer.concat([...reversed, Buffer.from(rest.join(""), "hex")]);
  };
  /** Calls a function of a COM object by its place in the object's table. */
  const call = (object: bigint, place: number, types: readonly string[], ...values: unknown[]): number => {
    // An object starts with the address of its table, and the table is a row of function
    // addresses. With 8-byte pointers, place 3 lies at offset 24. The object itself is the first
    // argument of each method.
    const table = koffi.decode(object, "void *");
    const method = koffi.decode(table, place * koffi.sizeof("void *"), "void *");
    return koffi.call(method, koffi.proto("int", ["void *", ...types]), object, ...values);
  };

  const open = (path: string) => {
    const info = koffi.struct("SHELLEXECUTEINFOW", {
      cbSize: "uint32",
      fMask: "uint32",
      hwnd: "void *",
      lpVerb: "str16",
      lpFile: "str16",
      lpParameters: "str16",
      lpDirectory: "str16",
      nShow: "int",
      hInstApp: "void *",
      lpIDList: "void *",
      lpClass: "str16",
      hkeyClass: "void *",
      dwHotKey: "uint32",
      hMonitor: "void *",
      hProcess: "void *",
    });
    // Waiting matters because this process exits once its answer is sent.
    const WAIT_AND_SHOW_NO_ERROR = 0x500;
    const execute = shell32.func("bool ShellExecuteExW(SHELLEXECUTEINFOW *)");
    // Looked up before the call, since a lookup in between could replace the last error.
    const lastError = kernel32.func("uint32 GetLastError()");
    const request = { cbSize: koffi.sizeof(info), fMask: WAIT_AND_SHOW_NO_ERROR, lpFile: path, nShow: 1 };
    if (!execute(request)) throw new Error(textOf(lastError()));
    return "";
  };

  const show = (path: string) => {
    const item = shell32.func("void *ILCreateFromPathW(str16)")(path);
    // No item means that the path was not found, which is what the system's text for code 2 says.
    if (item === null) throw new Error(textOf(2));
    check(shell32.func("int SHOpenFolderAndSelectItems(void *, uint32, void *, uint32)")(item, 0, null, 0));
    return "";
  };

  const showDialog = ({ mode, dialog, owner }: ShellTask & { kind: "dialog" }) => {
    const SHARP_ON_EVERY_DISPLAY = -4;
    // Has to come before the first window of the process, as the setting no longer takes effect
    // after that.
    user32.func("bool SetProcessDpiAwarenessContext(intptr)")(SHARP_ON_EVERY_DISPLAY);
    const create = ole32.func("int CoCreateInstance(void *, void *, uint32, void *, _Out_ void **)");
    const itemFrom = shell32.func("int SHCreateItemFromParsingName(str16, void *, void *, _Out_ void **)");
    const free = ole32.func("void CoTaskMemFree(void *)");
    const OPEN_DIALOG = guid("dc1c5a9c-e88a-4dde-a5a1-60f82a20aef7");
    const SAVE_DIALOG = guid("c0b4e2f3-ba21-4773-8dba-335ec946eb8b");
    const FILE_DIALOG = guid("42f85136-db7e-439c-85f1-e4075d135fc8");
    const SHELL_ITEM = guid("43826d1e-e718-42ee-bc55-a1e261c37bfe");
    const [ASK_TO_OVERWRITE, PICK_FOLDERS, FILE_MUST_EXIST, ON_DISK] = [0x2, 0x20, 0x1000, 0x848];
    const OPTIONS = { save: ASK_TO_OVERWRITE, open: FILE_MUST_EXIST, folder: PICK_FOLDERS };
    /** The places of the functions in the tables of a file dialog and of a shell item. */
    const Dialog = {
      Show: 3,
      SetFileTypes: 4,
      SetOptions: 9,
      SetFolder: 12,
      SetFileName: 15,
      SetTitle: 17,
      SetOkButtonLabel: 18,
      GetResult: 20,
    };
    const GET_DISPLAY_NAME = 5;
    const IN_PROCESS = 1;
    const FILE_SYSTEM_PATH = 0x80058000 | 0;

    const created: [bigint] = [0n];
    check(create(mode === "save" ? SAVE_DIALOG : OPEN_DIALOG, null, IN_PROCESS, FILE_DIALOG, created));
    const [window] = created;
    // The bits common to all modes are joined with the one of the mode: 0x848 | 0x2 gives 0x84a
    // for saving.
    check(call(window, Dialog.SetOptions, ["uint32"], ON_DISK | OPTIONS[mode]));
    check(call(window, Dialog.SetTitle, ["str16"], dialog.title));
    if (dialog.buttonText) check(call(window, Dialog.SetOkButtonLabel, ["str16"], dialog.buttonText));
    if (dialog.filters.length > 0) {
      // Registered by name, because the parameter types below refer to it as text. One process
      // shows one dialog, so the name is registered once.
      koffi.struct("COMDLG_FILTERSPEC", { name: "str16", pattern: "str16" });
      // The extensions "png" and "jpg" become the pattern "*.png;*.jpg".
      const filters = dialog.filters.map(({ name, extensions }) => ({
        name,
        pattern: extensions.map((extension) => `*.${extension}`).join(";"),
      }));
      check(call(window, Dialog.SetFileTypes, ["uint32", "COMDLG_FILTERSPEC *"], filters.length, filters));
    }

    const { basename, dirname } = process.getBuiltinModule("node:path");
    const folder: [bigint] = [0n];
    // When saving, the path names a file that need not exist yet, so its folder is looked up;
    // otherwise the path is itself the folder. If the lookup fails, the dialog opens wherever
    // Windows chooses.
    const isThere = itemFrom(mode === "save" ? dirname(dialog.path) : dialog.path, null, SHELL_ITEM, folder) >= 0;
    if (isThere) check(call(window, Dialog.SetFolder, ["void *"], folder[0]));
    if (mode === "save") check(call(window, Dialog.SetFileName, ["str16"], basename(dialog.path)));

    // Blocks until the dialog is closed.
    const outcome = call(window, Dialog.Show, ["intptr"], owner);
    // Must come before `check`, which would take this negative code for a failure.
    if (outcome === CANCELED) return "";
    check(outcome);
    const item: [bigint] = [0n];
    const name: [bigint] = [0n];
    check(call(window, Dialog.GetResult, ["_Out_ void **"], item));
    check(call(item[0], GET_DISPLAY_NAME, ["int", "_Out_ void **"], FILE_SYSTEM_PATH, name));
    // The shell allocated this text and leaves it to the caller to free, so it is read first and
    // freed after.
    const path = koffi.decode.string16(name[0]);
    free(name[0]);
    return path;
  };

  process.once("message", (task: ShellTask) => {
    let answer: Answer;
    try {
      const APARTMENT = 2;
      // Must come before any object is created; dialogs of the shell need a single-threaded
      // apartment.
      check(ole32.func("int CoInitializeEx(void *, uint32)")(null, APARTMENT));
      const result =
        task.kind === "dialog" ? showDialog(task) : task.kind === "open" ? open(task.path) : show(task.path);
      answer = { result };
    } catch (error) {
      answer = { error: error instanceof Error ? error.message : String(error) };
    }
    // Exits only when the answer has been handed over; an earlier exit could lose it.
    process.send?.(answer, () => process.exit());
  });
}
