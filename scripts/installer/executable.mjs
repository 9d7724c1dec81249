import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Data, NtExecutable, NtExecutableResource, Resource } from "resedit";
import { NODE_FOR_PACKING, NODE_FOR_WINDOWS } from "../windows-packages.mjs";

const ENGLISH = 1033;
const UNICODE = 1200;
const NO_CONSOLE = 2;

/**
 * Makes a program for Windows without a console: Node.js, and in it the script that it runs. All of the command line goes
 * to the script.
 * @param {object} program
 * @param {string} program.script
 * @param {string} program.file
 * @param {string} program.name
 * @param {string} program.version
 */
export function makeExecutable({ script, file, name, version }) {
  const executable = NtExecutable.from(readFileSync(NODE_FOR_WINDOWS), { ignoreCert: true });
  executable.newHeader.optionalHeader.subsystem = NO_CONSOLE;

  const resources = NtExecutableResource.from(executable);
  const icon = Data.IconFile.from(readFileSync("scripts/installer/icon.ico"));
  Resource.IconGroupEntry.replaceIconsForResource(
    resources.entries,
    1,
    ENGLISH,
    icon.icons.map(({ data }) => data),
  );
  const description = Resource.VersionInfo.create(ENGLISH, {}, []);
  description.setFileVersion(version);
  description.setProductVersion(version);
  description.setStringValues({ lang: ENGLISH, codepage: UNICODE }, { FileDescription: name, ProductName: name });
  description.outputToResourceEntries(resources.entries);
  // Node.js looks for its script under this name.
  resources.entries.push({ type: 10, id: "NODE_SEA_BLOB", lang: 0, codepage: 0, bin: packed(script) });
  resources.outputResource(executable);
  writeFileSync(file, withScriptSwitchedOn(Buffer.from(executable.generate())));
}

/**
 * The script in the form in which Node.js has it inside itself.
 * @param {string} script
 */
function packed(script) {
  const folder = mkdtempSync(join(tmpdir(), "zelkora-executable-"));
  try {
    const [config, output] = [join(folder, "config.json"), join(folder, "packed")];
    writeFileSync(config, JSON.stringify({ main: script, output, disableExperimentalSEAWarning: true }));
    execFileSync(NODE_FOR_PACKING, ["--experimental-sea-config", config], { stdio: "pipe" });
    const bytes = readFileSync(output);
    return bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + bytes.length);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** @param {Buffer} bytes */
function withScriptSwitchedOn(bytes) {
  const SWITCH = "NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2:";
  const place = bytes.indexOf(`${SWITCH}0`);
  if (place < 0) throw new Error("This Node.js takes no script into itself.");
  bytes.write("1", place + SWITCH.length);
  return bytes;
}
