import { rememberFor } from "#shared/remember";
import { compareJapanese } from "../base/japanese-order";
import type { SelectOption } from "../base/select-options";
import type { ProjectDocument } from "../document/types";
import { handoverOf } from "../heirs/old-law/handover";
import { diedUnderOldLaw, hasHappened, hasReceivedHeadship, isMarkedHouseHead } from "../heirs/old-law/house-head";
import type { Person, Relations } from "../persons/model";
import { relationsOf } from "../persons/relations";
import { NO_NAME } from "../persons/rows";
import type { Draft } from "./draft";

interface Giver extends SelectOption {
  readonly name: string;
}

/**
 * The choice of 財産を渡す人: `value` is the person ID, and the first option stands for nobody. Whoever is chosen stays
 * among them. 遺産相続 is only left over from old files, so nobody else is offered for it.
 */
export function giverOptions(document: ProjectDocument, draft: Draft): readonly Giver[] {
  const { oldLawReceiveType: type, oldLawFromLedgerId: id, oldLawFromName: name } = draft.fields;
  if (type === "") return [nobody("家督相続または遺産相続を選択してください")];

  const relations = relationsOf(document);
  const offered = type === "katoku" ? katokuGivers(relations).filter(({ value }) => value !== draft.personId) : [];
  const isOffered = offered.some(({ value }) => value === id);
  const chosen = { value: id, label: relations.person(id)?.name || name, name };
  // In an old file the giver may be a mere name.
  if (id === "" && name !== "") return [chosen, ...offered];
  const givers = id === "" || isOffered ? offered : [...offered, chosen];
  return [nobody(givers.length > 0 ? "家督相続で財産を渡す人を選択してください" : NO_GIVERS), ...givers];
}

/** What a click on 家督相続 makes of the draft; an empty type takes the choice back. The only possible giver is chosen at once. */
export function withReceiveType(document: ProjectDocument, draft: Draft, type: "" | "katoku"): Draft {
  const before = draft.fields.oldLawFromLedgerId;
  const fields = { ...draft.fields, oldLawReceiveType: type, oldLawFromLedgerId: "", oldLawFromName: "" };
  const [, ...givers] = giverOptions(document, { ...draft, fields });
  const giver = before === "" && givers.length === 1 ? givers[0] : givers.find(({ value }) => value === before);
  if (giver === undefined) return { ...draft, fields };
  return { ...draft, fields: { ...fields, oldLawFromLedgerId: giver.value, oldLawFromName: giver.name } };
}

const NO_GIVERS =
  "家督相続の対象となる人物がいません（明治31年7月16日〜昭和22年5月2日に死亡・隠居・入夫婚姻・入夫の離婚のある人物が必要です）";

function nobody(label: string): Giver {
  return { value: "", label, name: "" };
}

/** Everybody who can have handed a headship over, by name. */
const katokuGivers = rememberFor((relations: Relations): readonly Giver[] =>
  relations.persons
    .flatMap((person) => {
      const reasons = reasonsToGive(relations, person);
      if (reasons.length === 0) return [];
      const { status, causeLabel, dateText } = handoverOf(relations, person.id);
      const reason = status === "valid" ? `${causeLabel} ${dateText}` : reasons.join("・");
      const label = `${person.name || NO_NAME}（家督相続の財産を渡す人・${reason}）`;
      return { value: person.id, label, name: person.name };
    })
    .toSorted((a, b) => compareJapanese(a.name, b.name)),
);

function reasonsToGive(relations: Relations, person: Person): readonly string[] {
  const isDeadHead = diedUnderOldLaw(relations, person.id);
  const { data } = person;
  const reasons = [
    isDeadHead && isMarkedHouseHead(person) && "戸主",
    isDeadHead && !isMarkedHouseHead(person) && hasReceivedHeadship(person) && "家督承継",
    hasHappened(data, "nyufuMarriage") && "入夫婚姻",
    hasHappened(data, "retirement") && "隠居",
    hasHappened(data, "nyufuDivorce") && "入夫の離婚",
  ];
  return reasons.filter((reason) => reason !== false);
}
