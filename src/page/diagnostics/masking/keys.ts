import type { OpenRecord } from "../../document/types";

/** How a text is masked. */
export type Treatment =
  /** Stays as it is. */
  | "open"
  | "name"
  | "address"
  /** Name of a register's head, "__" and its 本籍. */
  | "register"
  | "id"
  /** Nothing stays. */
  | "hidden"
  /** Names a control of the screen. */
  | "control"
  /** Stands on a button that was pressed. */
  | "label"
  /** By the user, in words. */
  | "typed"
  /** By the tester, who has to be understood. */
  | "finding"
  /** By the program, which may name persons in it. */
  | "message"
  /** By whomever: the look of the text decides. */
  | "unknown";

/** Where in the report a text stands. */
export type Area = "head" | "findings" | "chart" | "clicks" | "result" | "times";

const AREAS: Readonly<Record<string, Area>> = {
  ...listed("head", "reportType createdAt category severity userAgent"),
  ...listed("findings", "tester summary steps expected actual freeNote"),
  ...listed("clicks", "actionLog"),
  ...listed("result", "inheritanceResult"),
  ...listed("times", "performance"),
};

/** The area that a key at the top of the report begins. A key that nobody knows is treated like the chart. */
export function areaOf(key: string): Area {
  return Object.hasOwn(AREAS, key) ? AREAS[key]! : "chart";
}

/** What holds everywhere. */
const TREATMENTS: Readonly<Record<string, Treatment>> = {
  ...listed("name", "name headName prevHeadName nextHeadName next2HeadName sameHouseHead oldLawFromName heirNames"),
  ...listed("name", "decedentName spouseName childName parentName partnerName"),
  ...listed(
    "address",
    "honseki regAddress address lastAddress prevHonseki nextHonseki next2Honseki sameHouseHonseki dest",
  ),
  ...listed("register", "kosekiMemoKey"),
  ...listed("hidden", "kana"),
  ...listed("typed", "memo kosekiMemo text note notes comment remark legacyRoles commonRoles"),
};

/** Texts of the calculation that the program wrote itself. */
const MESSAGES = new Set(
  [
    "status message error reason reasonText mode label executionSource fallbackCategory performanceStatus",
    "calculationType estateBasis rankSummary katokuCause katokuCauseLabel lawPeriodKey lawPeriodLabel",
    "relationToDecedent kinshipClass lifeStatus candidate inheritanceState oldLawDesignatedInheritanceType branchKey",
    "legalShare legalShareFromRoot inheritedShareFromRoot auditId",
    "dataSignature currentDataSignature signatureAtCalculation",
  ].flatMap((keys) => keys.split(" ")),
);

/** `record` is where the key stands. */
export function treatmentOf(area: Area, key: string, record: OpenRecord): Treatment {
  if (Object.hasOwn(TREATMENTS, key)) return TREATMENTS[key]!;
  if (area === "head") return "open";
  if (area === "findings") return "finding";
  if (area === "times" || (area === "result" && MESSAGES.has(key))) return "message";
  if (area === "clicks" && key === "label") return record.kind === "input" ? "control" : "label";
  if (area === "clicks" && key === "detail") return "control";
  return /(?:^i|I)d$/.test(key) ? "id" : "unknown";
}

/** Maps from a register to the user's memo about it. */
export function isMapOfMemos(key: string): boolean {
  return key === "kosekiInfoMemos" || key === "kosekiInfoMemoMap";
}

function listed<Value>(value: Value, keys: string): Readonly<Record<string, Value>> {
  return Object.fromEntries(keys.split(" ").map((key) => [key, value]));
}
