import { createRequire } from "node:module";
import { join } from "node:path";

type Koffi = typeof import("koffi");
type SystemFunction = ReturnType<ReturnType<Koffi["load"]>["func"]>;

const SYSTEM_FOLDER = join(process.env.SystemRoot || "C:\\Windows", "System32");

let koffi: Koffi | undefined;

/**
 * A library of Windows itself. Gives its functions by their declaration, such as "intptr GetForegroundWindow()". It is loaded
 * when the first of them is asked for; one that does not load costs only what needs it.
 */
export function systemLibrary(fileName: string): (declaration: string) => SystemFunction {
  let library: ReturnType<Koffi["load"]> | undefined;
  const functions = new Map<string, SystemFunction>();
  return (declaration) => {
    library ??= loadKoffi().load(join(SYSTEM_FOLDER, fileName));
    const known = functions.get(declaration) ?? library.func(declaration);
    functions.set(declaration, known);
    return known;
  };
}

function loadKoffi(): Koffi {
  if (koffi === undefined) {
    koffi = createRequire(import.meta.url)("koffi") as Koffi;
    koffi.proto("int WindowVisitor(intptr, intptr)");
    koffi.proto("int MonitorVisitor(intptr, intptr, void *, intptr)");
    koffi.struct("DataBlob", { size: "uint32", data: "void *" });
  }
  return koffi;
}
