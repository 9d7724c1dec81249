import type { GaijiAppSnapshot } from "#shared/bridge";
import { errorText } from "#shared/errors";
import { showAlert } from "../../base/messages";
import { paletteButton } from "./markup";

/** Lets the button 外字 follow the companion program for external characters. */
export function followGaijiApp(): void {
  show({ state: "idle", error: null });
  window.gaijiAppBridge?.onState?.(show);
  void window.gaijiAppBridge?.getState?.().then(show, () => undefined);
}

/** Starts the companion program, or brings it to the front. */
export async function openGaijiApp(): Promise<void> {
  void showAlert("新しく登録した外字を使用するには、登録後にゼルコーラQ4を再起動してください。");
  const activate = window.gaijiAppBridge?.activate;
  if (activate === undefined) {
    void showAlert("外字画面の起動機能を利用できません。アプリを再起動してください。");
    return;
  }
  if (paletteButton("gaiji-app").dataset.gaijiState !== "ready") show({ state: "starting", error: null });
  try {
    show(await activate());
  } catch (error) {
    show({ state: "idle", error: null });
    void showAlert(errorText(error) || "外字画面を起動できませんでした。");
  }
}

const STATES: Readonly<Record<GaijiAppSnapshot["state"], readonly [label: string, title: string]>> = {
  idle: ["外字", "グリフミントを起動します"],
  starting: ["起動中…", "外字画面を準備しています"],
  ready: ["外字を表示", "開いている外字画面を前面に表示します"],
  closing: ["終了中…", "外字画面の終了を確認しています"],
};

/** An error comes with each reply and notice until the state changes, and is told once. */
let told = "";

function show(snapshot: GaijiAppSnapshot): void {
  const state = Object.hasOwn(STATES, snapshot.state) ? snapshot.state : "idle";
  const button = paletteButton("gaiji-app");
  const isWaiting = state === "starting" || state === "closing";
  [button.textContent, button.title] = STATES[state];
  button.dataset.gaijiState = state;
  button.disabled = isWaiting;
  button.ariaBusy = String(isWaiting);

  const { id, message } = snapshot.error ?? {};
  if (!message || told === `${id}:${message}`) return;
  told = `${id}:${message}`;
  void showAlert(message);
}
