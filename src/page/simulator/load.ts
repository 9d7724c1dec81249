/*
 * Turns untyped data from outside into the simulator's rows and decedent, and returns a new
 * simulation beside a result that says what was taken over. A load reads the persons first and the
 * decedent second, and resets the simulation only once at least one row exists. Setting a decedent
 * alone goes through the same reader and the same reset. Doubts become warnings, which a load
 * gathers in one array in the order payload, rows, decedent.
 */
import { isRecord } from "#shared/fields";
import type { OpenRecord } from "../document/types";
import { textOf } from "../document/values";
import { resetAll } from "./actions";
import { FIRST_START_DATE, type IsoDate, parseWareki } from "./dates";
import { CATEGORIES, type Category, RELATIONS, type Relation } from "./relations";
import { categoryRank, loadedRow } from "./rows";
import type { Decedent, Simulation, SimulatorRow } from "./types";

export interface SimulatorLoadResult {
  readonly loaded: number;
  /** Entries that were no records. */
  readonly skipped: number;
  /**
   * Missing when nobody was loaded. False both when no decedent was given and when the given one
   * was refused, though only a refusal clears the decedent.
   */
  readonly decedentUpdated?: boolean;
  readonly warnings: readonly string[];
}

export interface DecedentResult {
  readonly updated: boolean;
  readonly deathUpdated: boolean;
  readonly warnings: readonly string[];
}

/**
 * Other persons in place of those loaded before, with everything set anew. It takes what `chartPayload` gives, or a list of
 * members and the decedent. Where nobody can be loaded, nothing changes.
 */
export function loadZelkora(
  simulation: Simulation,
  today: IsoDate,
  records: unknown,
  decedent?: unknown,
): { readonly simulation: Simulation; readonly result: SimulatorLoadResult } {
  // A bare list fails this test and is then taken as the members itself. With a payload, its own
  // decedent counts and the separate argument is ignored.
  const payload = isRecord(records) && Array.isArray(records.members) ? records : undefined;
  const members = payload === undefined ? records : payload.members;
  const warnings = textsOf(payload?.warnings);
  if (!Array.isArray(members)) {
    const warning = "読み込むデータが配列ではありません。基礎データは変更していません。";
    return { simulation, result: { loaded: 0, skipped: 0, warnings: [warning] } };
  }

  const rows = rowsFrom(members, warnings);
  // Only entries that are no records are dropped, so the difference in length is exactly their
  // number.
  const skipped = members.length - rows.length;
  if (rows.length === 0) {
    warnings.push("読み込める人物がなかったため、基礎データは変更していません。");
    return { simulation, result: { loaded: 0, skipped, warnings } };
  }
  const given = payload === undefined ? decedent : payload.decedent;
  // Only undefined means that no decedent was given, which keeps the present one. Null is read,
  // refused and so leaves the simulation without a decedent.
  const read = given === undefined ? undefined : readDecedent(given, today);
  warnings.push(...(read?.warnings ?? []));

  // The sort is stable: persons of the same category keep the order in which they were given.
  const baseRows = rows.toSorted((a, b) => categoryRank(a.category) - categoryRank(b.category));
  // Whoever stood above the former family does not stand above this one.
  const nextDecedent = read === undefined ? simulation.decedent : read.decedent;
  const status = `ゼルコーラから${rows.length}件を読み込みました。続柄表記を見ながら「被相続人との関係」と「相続権」を設定し、「設定内容で計算」を押してください。`;
  return {
    simulation: {
      ...resetAll({ ...simulation, baseRows, decedent: nextDecedent }, today),
      status: [status, ...warnings].join("　"),
    },
    result: { loaded: rows.length, skipped, decedentUpdated: read?.decedent !== undefined, warnings },
  };
}

/** Another decedent above the same persons. A name that is missing leaves the one before. */
export function setDecedent(
  simulation: Simulation,
  today: IsoDate,
  given: unknown,
): { readonly simulation: Simulation; readonly result: DecedentResult } {
  const { decedent, warnings } = readDecedent(given, today);
  const result = { updated: decedent !== undefined, deathUpdated: decedent !== undefined, warnings };
  // A refusal touches nothing but the status; rows, settings and the former decedent stay.
  if (decedent === undefined) return { simulation: { ...simulation, status: warnings.join("　") }, result };
  const named = { ...decedent, name: decedent.name || (simulation.decedent?.name ?? "") };
  const next = resetAll({ ...simulation, decedent: named }, today);
  return { simulation: { ...next, status: "被相続人情報を更新しました。" }, result };
}

/** Taken over whole or not at all, or a name would stand beside another person's death. */
function readDecedent(
  given: unknown,
  today: IsoDate,
): { readonly decedent?: Decedent; readonly warnings: readonly string[] } {
  if (!isRecord(given)) return { warnings: ["被相続人情報がオブジェクトではないため更新しませんでした。"] };
  const name = textOf(given.name).trim();
  const text = textOf(given.death ?? given.deathDate).trim();
  const { date } = parseWareki(text);
  // The order matters. An empty date sorts before every other string, so it must be caught before
  // the comparison with the first start date, or unreadable text would be reported as too old.
  // Both limits are themselves accepted: a death today passes. When no test applies, the chain
  // ends in false.
  const refusal =
    (text === "" && "被相続人の死亡年月日が未設定です。") ||
    (date === "" && "被相続人の死亡年月日を読み取れませんでした。") ||
    (date < FIRST_START_DATE && "明治31年7月16日より前の相続は、この計算機能の対象外です。") ||
    (date > today && "被相続人の死亡年月日が未来日になっています。");
  if (refusal === false) return { decedent: { name, death: date }, warnings: [] };
  const unchanged = "死亡年月日を確定できなかったため、被相続人の氏名も更新していません。";
  // The second sentence is added only where a name was given that is now left out.
  return { warnings: name === "" ? [refusal] : [refusal, unchanged] };
}

/** The rows of all entries that are records; what is doubtful about them is added to the warnings. */
function rowsFrom(members: readonly unknown[], warnings: string[]): readonly SimulatorRow[] {
  const ids = new Set<string>();
  // The place counts skipped entries too: after one non-record, the next entry is number 2, and
  // that number goes into an assigned ID.
  return members.flatMap((member, place) => {
    if (!isRecord(member)) return [];
    // Arrays count as nested, null does not. A nested field reads as empty text below, while the
    // rest of the entry is still loaded.
    const nested = Object.keys(member).filter((field) => typeof member[field] === "object" && member[field] !== null);
    const text = (field: string) => (nested.includes(field) ? "" : textOf(member[field]).trim());
    if (nested.length > 0) {
      const fields = nested.join("」「");
      warnings.push(`${text("id") || "(ID不明)"}：項目「${fields}」は入れ子構造のため取り込みませんでした。`);
    }
    const id = ownId(text("id"), place + 1, ids);
    if (id !== text("id")) warnings.push(`ID未設定または重複のため「${id}」を割り当てました。`);
    ids.add(id);
    return rowFrom(id, text, warnings);
  });
}

/**
 * The first entry with an ID keeps it. If the third entry has none, it becomes R3; if the two
 * before it are A and R3, it becomes R3-2, the 2 being the number of IDs taken so far.
 */
function ownId(wanted: string, position: number, taken: ReadonlySet<string>): string {
  if (wanted !== "" && !taken.has(wanted)) return wanted;
  return taken.has(`R${position}`) ? `R${position}-${taken.size}` : `R${position}`;
}

function rowFrom(id: string, text: (field: string) => string, warnings: string[]): SimulatorRow {
  const date = (field: string, label: string) => {
    const read = parseWareki(text(field));
    // An empty field is simply unknown and gives no warning; only text that yields no date does.
    if (read.date === "" && text(field) !== "") warnings.push(`${id}：${label}を読み取れなかったため空欄にしました。`);
    return read;
  };
  const [birth, death] = [date("birth", "生年月日"), date("death", "死亡年月日")];
  // Both dates must be known, since an empty death would sort before any birth. The contradiction
  // is only reported, and both dates stay in the row.
  if (birth.date !== "" && death.date !== "" && death.date < birth.date) {
    warnings.push(`${id}：死亡年月日が生年月日より前になっています。`);
  }
  const category = CATEGORIES.find((known) => known === text("category")) ?? ("その他" satisfies Category);
  const state = (["preserved", "severed", "review"] as const).find((known) => known === text("specialAdoptionState"));
  return loadedRow({
    id,
    category,
    recordedRelation: Object.hasOwn(RELATIONS, text("recordedRelation")) ? (text("recordedRelation") as Relation) : "",
    recordedParents: text("recordedParents").split(" "),
    name: text("name"),
    kana: text("kana"),
    label: text("label"),
    birth: birth.date,
    birthEraKey: birth.era,
    death: death.date,
    deathEraKey: death.era,
    adoptionDate: parseWareki(text("adoptionDate")).date,
    dissolutionDate: parseWareki(text("dissolutionDate")).date,
    endedAdoption: text("endedAdoption"),
    specialAdoptionState: state ?? "",
    specialAdoptionMessage: text("specialAdoptionMessage"),
  });
}

/**
 * Anything but an array gives an empty list. The array is new, so a load can append its own
 * warnings without changing the payload.
 */
function textsOf(value: unknown): string[] {
  const texts = Array.isArray(value) ? value.map((item: OpenRecord | unknown) => textOf(item).trim()) : [];
  return texts.filter((text) => text !== "");
}
