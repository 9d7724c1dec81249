import { readdir, rm, stat, utimes } from "node:fs/promises";
import { dirname, join } from "node:path";

/**
 * Deletes all but the newest files with this extension, by the time of their last write. With `isOfKind` the others are
 * left alone. Never rejects.
 */
export async function pruneBackupFiles(
  folder: string,
  extension: string,
  kept: number,
  isOfKind: (name: string) => boolean = () => true,
): Promise<void> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const paths = entries
    .filter((entry) => entry.isFile() && entry.name.endsWith(extension) && isOfKind(entry.name))
    .map((entry) => join(folder, entry.name));
  const dated = await Promise.all(
    paths.map(async (path) => ({ path, time: (await stat(path).catch(() => undefined))?.mtimeMs })),
  );
  const newestFirst = dated.filter(({ time }) => time !== undefined).sort((a, b) => b.time! - a.time!);
  for (const { path } of newestFirst.slice(kept)) await rm(path).catch(() => {});
}

/** Makes a file that was just written the newest of its folder, also when the clock has gone back since the others were. */
export async function dateAsNewest(filePath: string): Promise<void> {
  const timeOf = async (path: string) => (await stat(path).catch(() => undefined))?.mtimeMs ?? 0;
  const names = await readdir(dirname(filePath)).catch(() => []);
  const others = names.map((name) => join(dirname(filePath), name)).filter((path) => path !== filePath);
  const latest = Math.max(...(await Promise.all(others.map(timeOf))));
  if (latest >= (await timeOf(filePath))) await utimes(filePath, new Date(), new Date(latest + 1)).catch(() => {});
}
