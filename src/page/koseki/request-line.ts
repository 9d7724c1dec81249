/*
 * Builds one request line as a tbody whose fields write to the document as soon as they change.
 * createRequestLine decides between one row and two and leaves the editable row to createRequest.
 * There, all fields go through enter, which stores them by the ID of the line. Opening a person,
 * removing the line and reacting to ticks are left to the caller's actions.
 */
import { button } from "../base/dialog-parts";
import { element } from "../base/elements";
import { changeDocument } from "../document/store";
import { foldSpelling } from "../persons/registers";
import { createAttachPanel } from "./attach-person";
import { createChoiceOrText } from "./choice-or-text";
import { createIdLink } from "./id-link";
import type { RegisterRow } from "./register-list";
import { type KosekiRequestRow, withRequestFields } from "./request-rows";

/** The events between which a register is needed. */
const KREQ_EVENTS = [
  "出生",
  "死亡",
  "婚姻",
  "転籍",
  "縁組",
  "改製",
  "編製",
  "現在",
  "離婚",
  "離縁",
  "復籍",
  "分籍",
  "分家",
];

/** 筆頭者氏名 and 本籍 as the list of registers has them. */
export interface RegisterChoices {
  /**
   * Pairs of head and 本籍, needed to find the place that belongs to a chosen head.
   */
  readonly registers: readonly Pick<RegisterRow, "headName" | "honseki">[];
  readonly heads: readonly string[];
  readonly honsekis: readonly string[];
}

export interface LineActions {
  readonly openPerson: (personId: string) => void;
  readonly remove: (lineId: string) => void;
  /** A line without a person got one. */
  readonly attached: (personId: string) => void;
  /** 請求中 or 取得済 was ticked or unticked. */
  readonly ticked: () => void;
}

/** One request as a part of the table: a row for its person, and one for what is requested. Whatever is entered is stored at once. */
export function createRequestLine(
  row: KosekiRequestRow,
  number: number,
  choices: RegisterChoices,
  actions: LineActions,
): HTMLTableSectionElement {
  // A line without a person shows its upper row even if topHidden is set, because the panel for
  // attaching a person stands there.
  const isAlone = row.topHidden && row.ledgerId !== "";
  const remove = button("× 削除", { class: "small-btn", "data-kreq-del": row.id, title: "この行を削除" });
  remove.addEventListener("click", () => actions.remove(row.id));
  // The cell spans both rows, or sits in the request row when that is the only one.
  const removeCell = element("td", { class: "kreq-delete", rowspan: isAlone ? 1 : 2 }, remove);

  const request = createRequest(row, number, choices, actions.ticked);
  if (isAlone) {
    request.classList.add("kreq-row-only");
    request.append(removeCell);
    return element("tbody", {}, request);
  }
  // Five cells and a span of three make eight columns, as many as the request row has, so the
  // delete cell stands in the ninth.
  const person = element(
    "tr",
    { class: "kreq-row-top", "data-kreq-rid": row.id },
    element("td", {}, row.ledgerId === "" ? createAttachPanel(row.id, actions.attached) : createIdButton(row, actions)),
    ...[row.name, row.birth, row.death, row.relationLabel].map(personValue),
    element("td", { colspan: 3 }),
    removeCell,
  );
  return element("tbody", {}, person, request);
}

function createIdButton({ ledgerId }: KosekiRequestRow, { openPerson }: LineActions): HTMLElement {
  const link = createIdLink(ledgerId, openPerson);
  link.dataset.kreqCardId = ledgerId;
  return link;
}

/**
 * An empty value is shown as 未入力 and marked by a class; the row itself keeps its empty text.
 */
function personValue(text: string): HTMLElement {
  const title = "人物カードから自動反映（この表では編集できません）";
  return element("td", { class: text === "" ? "kreq-person is-empty" : "kreq-person", title }, text || "未入力");
}

type Enter = (fields: Partial<KosekiRequestRow>) => void;

/**
 * The joins text holds the line's ID and the names of the fields entered. Typing a head gives
 * "headName" and choosing one "headName,honseki", so the two are not joined with each other.
 */
function createRequest(row: KosekiRequestRow, number: number, choices: RegisterChoices, ticked: () => void) {
  // What is typed into one field is one undo step.
  const enter: Enter = (fields) =>
    changeDocument((document) => withRequestFields(document, row.id, fields), {
      joins: `koseki request ${row.id} ${Object.keys(fields)}`,
    });

  const choice = (field: "from" | "to" | "honseki", label: string, offered: readonly string[]) =>
    createChoiceOrText({
      field,
      label,
      choices: offered,
      value: row[field],
      change: (value) => enter({ [field]: value }),
    });
  // Kept in a variable because choosing a head shows another 本籍 in this control.
  const honseki = choice("honseki", "本籍地", choices.honsekis);
  const head = createChoiceOrText({
    field: "headName",
    label: "筆頭者氏名",
    choices: choices.heads,
    value: row.headName,
    change(headName, how) {
      // A head that is typed leaves the 本籍 alone; otherwise each letter could replace what the
      // user entered there.
      if (how === "chosen" && headName !== "") {
        // The 本籍 is shown first and then read back, so that head and place are stored together in
        // one change.
        honseki.show(honsekiOf(headName, honseki.value(), choices.registers));
        enter({ headName, honseki: honseki.value() });
      } else {
        enter({ headName });
      }
    },
  });

  return element(
    "tr",
    { class: "kreq-row-bot", "data-kreq-rid": row.id },
    element("td", {}, String(number)),
    element("td", {}, choice("from", "から", KREQ_EVENTS).element),
    element("td", {}, choice("to", "まで", KREQ_EVENTS).element),
    element("td", {}, head.element),
    element("td", {}, honseki.element),
    element("td", {}, createText("dest", "請求先", row, enter)),
    element("td", {}, ...createTicks(row, enter, ticked)),
    element("td", {}, createText("memo", "備考", row, enter)),
  );
}

/** The only register of a head has his 本籍. Of several, the one that the line names already; otherwise the user chooses. */
function honsekiOf(headName: string, now: string, registers: RegisterChoices["registers"]): string {
  const own = registers.filter((register) => foldSpelling(register.headName) === foldSpelling(headName));
  if (own.length === 1) return own[0]!.honseki;
  // With registers in 東京 and 大阪, a line that says 大阪 keeps its own spelling, and one that says 京都
  // is emptied. A head without any register empties it too.
  return own.some((register) => foldSpelling(register.honseki) === foldSpelling(now)) ? now : "";
}

function createText(field: "dest" | "memo", label: string, row: KosekiRequestRow, enter: Enter): HTMLElement {
  const input = element("input", { type: "text", "data-f": field, placeholder: label, autocomplete: "off" });
  input.value = row[field];
  input.addEventListener("input", () => enter({ [field]: input.value }));
  return input;
}

/** 請求中 and 取得済: one of them, or none. */
function createTicks(row: KosekiRequestRow, enter: Enter, ticked: () => void): readonly HTMLElement[] {
  const createBox = (field: "requesting" | "obtained") => {
    const box = element("input", { type: "checkbox", "data-f": field });
    box.checked = row[field];
    box.addEventListener("change", () => {
      // Setting checked from code raises no change event, so the other box's handler does not run
      // and a single change is stored.
      if (box.checked) (box === requesting ? obtained : requesting).checked = false;
      enter({ requesting: requesting.checked, obtained: obtained.checked });
      // Called after the flags are stored, so a count taken from the document includes them.
      ticked();
    });
    return box;
  };
  // The handlers refer to both boxes, which works because they first run on a click, when both
  // exist.
  const [requesting, obtained] = [createBox("requesting"), createBox("obtained")];
  return [
    element("label", { class: "check" }, requesting, "請求中"),
    element("label", { class: "check" }, obtained, "取得済"),
  ];
}
