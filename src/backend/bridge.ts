import {
  type NoticeName,
  type OperationRule,
  operations,
  type ReplyTo,
  type Request,
  type RequestName,
} from "#shared/bridge";
import { errorText } from "#shared/errors";
import type { HandOver } from "./hand-over";
import type { Platform, ProgramWindow } from "./platform/platform";

/** What a service needs that answers the page. */
export interface BackEnd {
  readonly platform: Platform;
  /** A request can come before the window is known here. */
  readonly mainWindow: Promise<ProgramWindow>;
  readonly projects: HandOver;
  readonly handle: Handle;
}

/**
 * Answers an operation of the page from now on. The page gets the operations that have a handler when the window opens.
 * A thrown error becomes the reply's `error`.
 */
export type Handle = <Name extends RequestName>(name: Name, handler: Handler<Name>) => void;

type Handler<Name extends RequestName> = (request: Request<Name>) => ReplyTo<Name> | Promise<ReplyTo<Name>>;

export interface BackEndBridge {
  readonly handle: Handle;
  /** The operations that the page can use now. A notice comes with the requests of its object. */
  available(): (RequestName | NoticeName)[];
  answer(name: RequestName, request: unknown): Promise<unknown>;
}

export function createBackEndBridge(): BackEndBridge {
  const handlers = new Map<string, (request: never) => unknown>();
  let lastQueued: Promise<unknown> = Promise.resolve();

  const run = async (name: RequestName, request: unknown) => handlers.get(name)?.(request as never);
  const runQueued = (name: RequestName, request: unknown) => {
    const result = lastQueued.then(() => run(name, request));
    lastQueued = result.catch(() => {});
    return result;
  };

  return {
    handle: (name, handler) => void handlers.set(name, handler),
    available() {
      const served = new Set([...handlers.keys()].map(objectOf));
      return (Object.keys(operations) as (RequestName | NoticeName)[]).filter((name) => {
        const rule: OperationRule = operations[name];
        return rule.takes === "listener" ? served.has(objectOf(name)) : handlers.has(name);
      });
    },
    async answer(name, request) {
      const rule: OperationRule = operations[name];
      const canceled = rule.dialog ? { canceled: false } : {};
      try {
        const reply = await (rule.queued ? runQueued(name, request) : run(name, request));
        return typeof reply === "object" ? { ...canceled, ...reply } : reply;
      } catch (error) {
        if (rule.rejects) throw error;
        return { ok: false, ...canceled, error: errorText(error), ...rule.onError };
      }
    },
  };
}

function objectOf(name: string): string {
  return name.slice(0, name.indexOf("."));
}
