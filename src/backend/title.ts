import type { Platform } from "./platform/platform";

const MAIN_WINDOW_BASE_TITLE = "相続関係図作成補助ツール ゼルコーラQ4";
const MAX_NAME_LENGTH = 80;

export function composeMainWindowTitle(consentUserName: string): string {
  return consentUserName === "" ? MAIN_WINDOW_BASE_TITLE : `${MAIN_WINDOW_BASE_TITLE}（利用者：${consentUserName}）`;
}

/** The name that the installer recorded when the user confirmed the terms; empty for none. */
export function readConsentUserName(platform: Pick<Platform, "userRegistryText">): string {
  return platform
    .userRegistryText("Software\\Zelkora\\Q4", "ConsentUserName")
    .replace(/\p{Cc}/gu, "")
    .trim()
    .slice(0, MAX_NAME_LENGTH);
}
