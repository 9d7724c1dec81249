import type { Request } from "#shared/bridge";
import type { PersonIndexRegistrationRow } from "#shared/person-index";
import { createEmptyPersonIndex, type PersonIndexData } from "../document";
import { registerCase, type Save } from "../operations";

type Registration = Partial<Request<"personIndexBridge.registerCase">>;

/** An index in which these cases were registered in turn, one a minute from 00:01 on. */
export function indexOf(...registrations: readonly Registration[]): PersonIndexData {
  return registrations.reduce<PersonIndexData>(
    (index, registration, place) => registerCase(index, registrationOf(registration), saveAt(place + 1)).index,
    createEmptyPersonIndex(saveAt(0).updatedAt),
  );
}

/** A request to register 山田太郎 as the only person of the case 2001, but for what is given. */
export function registrationOf(registration: Registration): Request<"personIndexBridge.registerCase"> {
  return { caseId: "2001", caseName: "山田家", people: people("L0001 山田太郎"), ...registration };
}

/** Each person is given as ID and name. */
export function people(...persons: readonly string[]): PersonIndexRegistrationRow[] {
  return persons.map((text) => {
    const [personId = "", name = ""] = text.split(" ");
    return { ...NOBODY, personId, name };
  });
}

export function saveAt(minute: number): Save {
  return { filePath: "index.zkidx", updatedAt: new Date(Date.UTC(2024, 2, 5, 0, minute)).toISOString() };
}

const NOBODY: PersonIndexRegistrationRow = {
  personId: "",
  decedent: false,
  name: "",
  kana: "",
  sex: "",
  displayRelation: "",
  birth: "",
  death: "",
  address: "",
  honseki: "",
  regAddress: "",
  kosekiObtained: false,
  memo: "",
};
