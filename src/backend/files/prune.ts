import { readdir, rm, stat } from "node:fs/promises";
import { join } from "node:path";

/** Deletes all but the newest files with this extension, by the time of their last write. Never rejects. */
export async function pruneBackupFiles(folder: string, extension: string, kept: number): Promise<void> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const paths = entries
    .filter((entry) => entry.isFile() && entry.name.endsWith(extension))
    .map((entry) => join(folder, entry.name));
  const dated = await Promise.all(
    paths.map(async (path) => ({ path, time: (await stat(path).catch(() => undefined))?.mtimeMs })),
  );
  const newestFirst = dated.filter(({ time }) => time !== undefined).sort((a, b) => b.time! - a.time!);
  for (const { path } of newestFirst.slice(kept)) await rm(path).catch(() => {});
}
