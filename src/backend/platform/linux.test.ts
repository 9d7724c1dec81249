/*
 * Runs the Linux dialogs and file opening against small shell scripts that take the place of the
 * desktop's tools. It checks that the dialog tool gets a UTF-8 locale even if the user's language
 * is not installed, while xdg-open sees the user's own settings.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { linux } from "./linux";

/** Stand in for a desktop's tools. The first takes Japanese texts only where the language has letters for them. */
const TOOLS = {
  zenity: `[ "$(locale charmap)" = UTF-8 ] && echo /山田.zelkora || exit 255`,
  "xdg-open": `echo "$LANG$LC_ALL" >&2; exit 1`,
};

test.skipIf(process.platform === "win32")(
  "files are chosen also where the language is not installed; other programs keep that language",
  async () => {
    const folder = mkdtempSync(join(tmpdir(), "zelkora-"));
    for (const [name, script] of Object.entries(TOOLS)) {
      writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
    }
    // The folder comes first in PATH, so the scripts are found before installed tools of the same
    // name.
    const environment = { PATH: folder + delimiter + process.env.PATH, LANG: "xx_XX.UTF-8", LC_ALL: "" };
    for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
    onTestFinished(() => {
      vi.unstubAllEnvs();
      rmSync(folder, { recursive: true });
    });

    const dialog = { title: "プロジェクトを保存", path: "/山田.zelkora", filters: [] };
    expect(await linux.showDialog({ kind: "save", dialog, browserProcess: 0 })).toBe("/山田.zelkora");
    // The script prints LANG and LC_ALL and fails, and openPath returns the error text of a failed
    // tool. A forced locale would show up here.
    expect(await linux.openPath("/山田.pdf")).toBe("xx_XX.UTF-8");
  },
);
