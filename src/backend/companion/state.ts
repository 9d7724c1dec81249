import type { GaijiAppSnapshot } from "#shared/bridge";
import type { ControlMessage } from "./channel";

export interface CompanionState extends GaijiAppSnapshot {
  /** The `id` of the latest error, also when that has been cleared. */
  readonly lastErrorId: number;
}

export type CompanionEvent =
  | { readonly type: "launch" }
  | { readonly type: "ready" | "closing" }
  /** It could not be started, or has told of an error. */
  | { readonly type: "error"; readonly message: string }
  /** It has taken too long to start. */
  | { readonly type: "overdue" }
  | { readonly type: "disconnected" }
  /** The process ended that was started, and no companion is connected. */
  | { readonly type: "ended" };

export const notStarted: CompanionState = { state: "idle", error: null, lastErrorId: 0 };

/** What a message of the companion means; nothing when it is of no known kind. */
export function eventOf({ type, message }: ControlMessage): CompanionEvent | undefined {
  if (type === "ready" || type === "shown") return { type: "ready" };
  if (type === "closing" || type === "exiting") return { type: "closing" };
  return type === "error" ? { type, message: String(message ?? "") } : undefined;
}

/** The same state again when the event changes nothing. */
export function nextState(now: CompanionState, event: CompanionEvent): CompanionState {
  switch (event.type) {
    case "launch":
      return { ...now, state: "starting", error: null };
    case "ready":
    case "closing":
      return { ...now, state: event.type, error: null };
    case "error":
      return failed(now, event.message || "外字画面を起動できませんでした。");
    case "overdue":
      if (now.state !== "starting") return now;
      return failed(now, "外字画面の起動完了を確認できませんでした。もう一度お試しください。");
    case "disconnected":
      return { ...now, state: "idle" };
    case "ended":
      // The process that was started can be one that only unpacks the companion: its end says nothing about a start.
      return now.state === "closing" ? { ...now, state: "idle" } : now;
  }
}

function failed({ lastErrorId }: CompanionState, message: string): CompanionState {
  const id = lastErrorId + 1;
  return { state: "idle", error: { id, message }, lastErrorId: id };
}
