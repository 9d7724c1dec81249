/*
 * Computes the table of one inheritance in steps that depend on each other. The stage fixes
 * decedent, day and law; `findHeirs` gives the places; each person is then judged against both.
 * Shares come after all rows, because a share depends on who else is a candidate, and later
 * inheritances are worked out from the rows with their shares. Rows are never changed in place:
 * each step returns new ones.
 */
import type { Person, Relations } from "../persons/model";
import { errorRow } from "./error-row";
import { checkShareTotal, readShare } from "./law/fractions";
import { isDisputedHalfShareDay } from "./law/law-periods";
import type { BuildOptions, Form2Row, LegalShareText, Places, Stage } from "./law/types";
import { nextInheritances } from "./next-inheritance";
import { findHeirs, NO_PLACES } from "./ranks/find-heirs";
import { legalShareTexts } from "./ranks/shares";
import { factsOf } from "./row/facts";
import { judge, NOT_JUDGED } from "./row/judge";
import { equalShare, shareTotalIsWrong } from "./row/judgment-warnings";
import { rowTexts } from "./row/texts";
import { openStage, stageFields } from "./stage";

/**
 * One row for every person, in canvas order: whether he inherits from the decedent, why, and what. An empty ID stands for the
 * project's decedent.
 */
export function buildForm2Rows(
  relations: Relations,
  decedentId: string,
  order: number,
  options: BuildOptions = {},
): readonly Form2Row[] {
  const stage = openStage(relations, decedentId, order, options);
  // Leaves before `findHeirs`, so listing persons costs no calculation and cannot fail in it.
  if (options.deferJudgment) {
    return buildRows(relations, stage, NO_PLACES, true).map((row) => ({ ...row, legalShare: "未計算" }));
  }
  // Tests the ID of the stage, not the parameter: an empty parameter has already been replaced by
  // the project's decedent, so empty here means that there is none.
  const places = stage.decedentId === "" ? NO_PLACES : findHeirs(relations, stage);
  const rows = withShares(relations, stage, places, buildRows(relations, stage, places, false));
  // If this fails, the rows are still returned, with `nextSuccessionInfo` undefined.
  const next = attempt("様式2 数次相続集約エラー", () => nextInheritances(relations, stage, rows, options));
  return rows.map((row) => ({ ...row, nextSuccessionInfo: next?.get(row.ledgerId) }));
}

type RowWithoutShare = Omit<Form2Row, "legalShare">;

/** A person whose row fails might have been an heir, so then nobody's share is certain. */
function buildRows(
  relations: Relations,
  stage: Stage,
  places: Places,
  isDeferred: boolean,
): readonly RowWithoutShare[] {
  const failed: { readonly name: string; readonly error: unknown }[] = [];
  const rows = relations.persons.map((person, index) => {
    try {
      return buildRow(relations, stage, places, isDeferred, person, index + 1);
    } catch (error) {
      failed.push({ name: person.name, error });
      return errorRow(relations, stage, person, index + 1);
    }
  });
  // The first failure discards the pass and builds all rows again under a hold that names the
  // failed persons. The hold also ends the recursion: with one set, here or by `findHeirs`,
  // failures are logged and the error rows stay. Logging before this point would report the same
  // error twice.
  if (failed.length > 0 && places.hold === undefined) {
    const hold = { cause: "failedRow", names: failed.map(({ name }) => name) } as const;
    return buildRows(relations, stage, { ...places, hold }, isDeferred);
  }
  for (const { error } of failed) console.error("様式2の行集約処理でエラーが発生しました。", error);
  return rows;
}

function buildRow(
  relations: Relations,
  stage: Stage,
  places: Places,
  isDeferred: boolean,
  person: Person,
  no: number,
): RowWithoutShare {
  const facts = factsOf(relations, stage, places, person, no);
  // Without a verdict the fields of `NOT_JUDGED` fill the gap below.
  const verdict = isDeferred ? undefined : judge(relations, stage, places, facts);
  const texts = rowTexts(stage, places, facts, verdict);
  // Many times faster than spreading so many fields.
  return Object.assign({}, facts.fields, verdict?.judgment ?? NOT_JUDGED, texts, stageFields(stage));
}

function withShares(
  relations: Relations,
  stage: Stage,
  places: Places,
  rows: readonly RowWithoutShare[],
): readonly Form2Row[] {
  const heirs = rows.filter((row) => row.candidate === "候補").map((row) => row.ledgerId);
  const shares = attempt("様式2 法定相続分集約エラー", () => legalShareTexts(relations, stage, places, heirs));
  // The second calculation is made just for days in the disputed period; elsewhere no row can get
  // the note.
  const equalShares = isDisputedHalfShareDay(stage.day)
    ? attempt("様式2 非嫡出子均等の参考計算エラー", () =>
        legalShareTexts(relations, stage, places, heirs, { nonMaritalEqual: true }),
      )
    : undefined;
  const shareOf = (row: RowWithoutShare): LegalShareText => {
    // A candidate whose share could not be computed is open, never なし, which would deny him an
    // inheritance.
    if (row.candidate === "候補") return shares?.get(row.ledgerId) ?? "要確認";
    return row.candidate === "要確認" ? "要確認" : "なし";
  };
  const total = checkShareTotal(heirs.map((id) => shares?.get(id) ?? "要確認"));
  return rows.map((row) => {
    const legalShare = shareOf(row);
    // Falling back to the legal share makes both sides equal, so a missing comparison adds no
    // note.
    const equal = equalShares?.get(row.ledgerId) ?? legalShare;
    // The note on equal shares must stay last, and a wrong total is reported on the decedent's row
    // alone.
    const warnings = [
      ...row.warnings,
      ...(row.decedent && total?.ok === false ? [shareTotalIsWrong(total)] : []),
      ...(isSameShare(equal, legalShare) ? [] : [equalShare(equal, legalShare)]),
    ];
    return { ...row, legalShare, warnings };
  });
}

/**
 * Compares by value, because the two calculations may use different denominators: 3/6 and 2/4 are
 * the same half. Texts that are no fraction, such as 要確認, are compared as they stand.
 */
function isSameShare(left: LegalShareText, right: LegalShareText): boolean {
  const [a, b] = [readShare(left), readShare(right)];
  return a === undefined || b === undefined ? left === right : a.n === b.n && a.d === b.d;
}

/** A failure costs what could not be computed, not the rows. */
function attempt<Result>(failure: string, compute: () => Result): Result | undefined {
  try {
    return compute();
  } catch (error) {
    console.error(failure, error);
    return undefined;
  }
}
