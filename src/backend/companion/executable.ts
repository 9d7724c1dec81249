import { createHash } from "node:crypto";
import { createReadStream, existsSync } from "node:fs";
import { stat } from "node:fs/promises";
import { pipeline } from "node:stream/promises";
import { fileURLToPath } from "node:url";
import { companion } from "../settings";

const MIN_BYTES = 1024 * 1024;
const MAX_BYTES = 500 * 1024 * 1024;

/** A packaged program has the companion in its resources, a development run has it beside the back end. */
export function gaijiExecutablePath(): string {
  const packaged = fileURLToPath(new URL(`../tools/${companion.packagedFileName}`, import.meta.url));
  if (existsSync(packaged)) return packaged;
  return fileURLToPath(new URL(`tools/${companion.developmentFileName}`, import.meta.url));
}

/** Gives a check that rejects unless the file is the very one that was released. An unchanged file is read only once. */
export function createExecutableCheck(expectedSha256: string): (filePath: string) => Promise<void> {
  let accepted = "";
  return async (filePath) => {
    const found = await stat(filePath).catch(() => undefined);
    if (!found?.isFile() || found.size < MIN_BYTES || found.size > MAX_BYTES) {
      throw new Error("外字アプリの実行ファイルを確認できません。");
    }
    const identity = [filePath, found.size, found.mtimeMs].join("|");
    if (identity === accepted) return;
    if ((await sha256File(filePath)) !== expectedSha256) {
      throw new Error("外字アプリの実行ファイルが確認済みの内容と一致しません。");
    }
    accepted = identity;
  };
}

async function sha256File(filePath: string): Promise<string> {
  const hash = createHash("sha256");
  await pipeline(createReadStream(filePath), hash);
  return hash.digest("hex");
}
