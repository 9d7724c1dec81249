import {
  hideLoadProcessingWindow,
  showLoadProcessingWindow,
  waitForLoadProcessingPaint,
} from "../base/progress-window";
import { askTextInput } from "../base/text-prompt";
import { timed } from "../document/timed";
import { decryptAppState, isEncryptedState } from "./encryption";

/**
 * Gives the value that the text of a project file holds. An encrypted one asks for its password; then the load window
 * is open, and the caller hides it. An error has a text for the user.
 */
export function parseLoadedStateFromText(text: string): Promise<unknown> {
  return timed("parse-loaded-state", () => parse(text));
}

async function parse(text: string): Promise<unknown> {
  const content = text.trim();
  if (content === "") throw new Error("読込ファイルが空、または読み取れませんでした。");
  const value = parseJson(content);
  if (!isEncryptedState(value)) return value;

  hideLoadProcessingWindow();
  const password = await askTextInput({
    title: "暗号化ファイルの読込",
    message: "暗号化ファイルのパスワードを入力してください。",
    password: true,
    validate: (typed) => typed !== "" || "パスワードを入力してください。",
  });
  if (password === null) throw new Error("読込を中止しました。");
  if (password.trim() === "") throw new Error("パスワードが入力されていません。");
  showLoadProcessingWindow(
    "暗号化ファイルを復号しています。",
    "パスワード確認後、保存データを復元する準備をしています。",
  );
  await waitForLoadProcessingPaint();
  return decryptAppState(value, password);
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Error("ファイルの内容が正しいJSON形式ではありません。");
  }
}
