/*
 * Puts a person index in memory on the global object, for tests of the page. Reads and changes run
 * the backend's own functions on the data held here, so replies follow the real rules, while the
 * file operations give fixed answers. Each call is recorded first, then waits if a test holds its
 * operation, and only then gets its answer. A change replaces the data with the index that the
 * backend function returns.
 */
import { vi } from "vitest";
import type { ReplyTo, Request, RequestName } from "#shared/bridge";
import { errorText } from "#shared/errors";
import type { PersonIndexData } from "../../../backend/person-index/document";
import { importBundle } from "../../../backend/person-index/import-bundle";
import { listCases, listGroups, listProgress, search } from "../../../backend/person-index/lists";
import {
  deleteCase,
  deleteGroup,
  deleteRecord,
  type Outcome,
  registerCase,
  type Save,
  updateCaseMemo,
  updateGlobalMemo,
} from "../../../backend/person-index/operations";

/**
 * The operation names of this bridge with the prefix cut off, taken from the shared request names;
 * a name unknown there does not compile.
 */
type Name =
  Extract<RequestName, `personIndexBridge.${string}`> extends `personIndexBridge.${infer Member}` ? Member : never;
type RequestOf<Member extends Name> = Request<`personIndexBridge.${Member}`>;

/** An index in memory, which answers as the real one does. Its files are written nowhere. */
export interface FakeIndex {
  /**
   * Replaced after each successful change, so a test should read it from the fake again and not
   * keep an earlier reference.
   */
  data: PersonIndexData;
  /** What is in the file that the user chooses. */
  file: unknown;
  /** Why nothing can be saved; empty when all is well. */
  error: string;
  /** What was asked of one operation, in order. */
  requests<Member extends Name>(name: Member): readonly RequestOf<Member>[];
  /** Lets the next calls of an operation wait for their answers, until the function that this gives is called. */
  hold(name: Name): () => void;
}

/** Stands on the page's global object until `vi.unstubAllGlobals`. */
export function installIndex(data: PersonIndexData): FakeIndex {
  // One list for all operations, in the order of the calls; requests picks out those of one name.
  const asked: { readonly name: Name; readonly request: unknown }[] = [];
  const waits = new Map<Name, Promise<void>>();
  const fake: FakeIndex = {
    data,
    file: undefined,
    error: "",
    requests: <Member extends Name>(wanted: Member) =>
      asked.filter(({ name }) => name === wanted).map(({ request }) => request as RequestOf<Member>),
    hold(name) {
      // The promise runs its function at once, so release is the real one before hold returns.
      let release = () => {};
      const wait = new Promise<void>((resolve) => {
        release = resolve;
      });
      waits.set(name, wait);
      return () => {
        // A later hold of the same operation takes the place of this one. Releasing the first then
        // frees only the calls that already wait on it and leaves the second in force.
        if (waits.get(name) === wait) waits.delete(name);
        release();
      };
    },
  };

  const operation = <Member extends Name>(
    name: Member,
    answer: (request: RequestOf<Member>) => ReplyTo<`personIndexBridge.${Member}`>,
  ) => ({
    [name]: async (request: RequestOf<Member>) => {
      // Recorded before the wait, so a test can see a request whose answer is still held back.
      asked.push({ name, request });
      await waits.get(name);
      // Worked out after the wait, from the data as they are then. Changes made while the call was
      // held show up in the answer.
      return answer(request);
    },
  });
  // Wraps the operations that save. They differ from plain ones in that they can fail through the
  // error field and hand back a new index.
  const change = <Member extends Name>(
    name: Member,
    operate: (index: PersonIndexData, request: RequestOf<Member>, save: Save) => Outcome<`personIndexBridge.${Member}`>,
  ) =>
    operation(name, (request) => {
      try {
        // Thrown before the operation runs, so the data stay as they were. Reads do not look at
        // the error and go on answering.
        if (fake.error !== "") throw new Error(fake.error);
        // A fixed path and time make the stored values predictable for the tests.
        const save = { filePath: "index.zkidx", updatedAt: "2026-01-31T00:00:00.000Z" };
        const { index, reply } = operate(fake.data, request, save);
        fake.data = index;
        return reply;
      } catch (error) {
        // A rejected operation reaches the page as a reply with ok false and a text, not as a
        // rejected promise.
        return { ok: false, error: errorText(error) } as ReplyTo<`personIndexBridge.${Member}`>;
      }
    });

  vi.stubGlobal("personIndexBridge", {
    ...operation("getStatus", () => ({
      ok: true,
      count: fake.data.records.size,
      caseCount: fake.data.cases.size,
      updatedAt: fake.data.updatedAt,
      filePath: "index.zkidx",
      directory: "",
      currentProjectPath: "",
    })),
    ...operation("search", (request) => ({ ok: true, ...search(fake.data, request) })),
    ...operation("listCases", (request) => ({ ok: true, ...listCases(fake.data, request) })),
    ...operation("listGroups", () => ({ ok: true, ...listGroups(fake.data) })),
    ...operation("listProgress", () => ({ ok: true, ...listProgress(fake.data) })),
    ...change("registerCase", registerCase),
    ...change("deleteRecord", deleteRecord),
    ...change("deleteCase", deleteCase),
    ...change("deleteGroup", deleteGroup),
    ...change("updateCaseMemo", updateCaseMemo),
    ...change("updateGlobalMemo", updateGlobalMemo),
    ...change("importGroup", (index, request, save) =>
      importBundle(index, fake.file, { filePath: "group.json", ...request }, save),
    ),
    ...operation("exportGroup", ({ password }) => ({
      ok: true,
      filePath: "group.json",
      caseCount: 1,
      recordCount: 1,
      encrypted: password !== "",
    })),
    ...operation("revealSource", () => ({ ok: false, error: "" })),
  });
  // The operations read this same object at each call, so a test can set data, file or error at
  // any moment after the installation.
  return fake;
}
