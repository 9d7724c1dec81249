/*
 * Tests the registration dialog in a real browser page against a fake index, which records
 * requests, can hold back a reply and can be made to fail. Most tests begin with open, wait until
 * the look at the case ID is done, act as a user would and then check the page and the recorded
 * requests. The look at the ID is asynchronous, so expectations that depend on it are wrapped in
 * eventually.
 */
import { afterEach, beforeAll, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { indexOf, people } from "../../backend/person-index/testing/index-of";
import { eventually } from "../../testing/eventually";
import { closeAllDialogs } from "../base/dialogs";
import { byId } from "../base/elements";
import { isHeavyOperationActive } from "../base/heavy-operations";
import { setProjectPath } from "../project/session";
import { openChart, startPage } from "../testing/start-page";
import { openPersonIndexRegisterDialog } from "./register-dialog";
import { installIndex } from "./testing/fake-index";

beforeAll(startPage);
// The page is started once for all tests, so a dialog left open would still be found by the next
// one.
afterEach(() => {
  closeAllDialogs();
  vi.unstubAllGlobals();
});

/**
 * The other tests compare against these values; the fiscal year and the group name show that the
 * stored case was found.
 */
const STORED = {
  caseId: "2001",
  caseName: "2001_山田家",
  fiscalYear: "2026",
  groupName: "相続登記",
  progress: "作業中",
};

/** 2001 is registered in a group, 2002 without one. The open project has L0001. */
async function open(fileName = "2001_山田家.zelkora") {
  // Project and index have to be in place before the dialog opens. The dialog takes the case ID
  // from the file name: 2001_山田家.zelkora leads to the stored case, while 山田家.zelkora offers no
  // number and leaves the ID to be typed.
  openChart({ L0001: [0, 0] });
  await setProjectPath(`C:\\案件\\${fileName}`);
  const index = installIndex(indexOf(STORED, { caseId: "2002" }));
  await openPersonIndexRegisterDialog();
  return index;
}

const press = (id: string) => userEvent.click(byId(id));
const value = (id: string) => byId(id, HTMLInputElement).value;
/**
 * An element that is not in the document counts as not shown, so this also works for a dialog that
 * is closed.
 */
const isShown = (id: string) => document.getElementById(id)?.checkVisibility() ?? false;
const state = () => byId("personIndexRegisterState").textContent;
const error = () => byId("personIndexRegisterError").textContent;
/**
 * Has to be awaited before submitting, because a registration is refused while the ID is still
 * being looked up.
 */
const isKnown = () => eventually(() => expect(state()).toContain("登録済み"));
const typeCaseId = (text: string) => userEvent.fill(byId("personIndexCaseId"), text);

test("the group of a case is shown, and goes with its ID until the user touches it", async () => {
  await open();
  await isKnown();
  expect([value("personIndexFiscalYear"), value("personIndexGroupName")]).toEqual(["2026", "相続登記"]);
  await typeCaseId("2002");
  await eventually(() => expect(isShown("personIndexGroupFields")).toBe(false));
  // Full-width digits stand for the same ID as 2001.
  await typeCaseId("２００１");
  await eventually(() => expect(isShown("personIndexGroupFields")).toBe(true));

  // From this edit on the fields no longer follow the ID. 2002 has no group, yet 2026 and 登記 stay,
  // and the dialog says that they will be registered as entered.
  await userEvent.fill(byId("personIndexGroupName"), "登記");
  await typeCaseId("2002");
  await eventually(() => expect(state()).toContain("※年度・グループ名・進捗は、入力済みの内容のまま登録します。"));
  expect([value("personIndexFiscalYear"), value("personIndexGroupName")]).toEqual(["2026", "登記"]);
});

// Undefined leaves the stored group alone and the empty text clears it, so the two must not be
// mixed up. In the third case the fields were opened by the stored values, and these are sent
// although nobody touched them.
test.each([
  ["closed: what is stored stays", "2002.zelkora", [], undefined],
  ["open and empty: it is cleared", "2002.zelkora", ["personIndexGroupToggle"], ""],
  ["stored before: it is sent again", "2001.zelkora", [], "相続登記"],
])("the group of a registration, %s", async (_, fileName, presses, groupName) => {
  const index = await open(fileName);
  await isKnown();
  for (const id of presses) await press(id);
  await press("personIndexRegisterSubmit");
  await press("zkAppModalConfirmYes");
  await eventually(() => expect(index.requests("registerCase")).toHaveLength(1));
  expect(index.requests("registerCase")[0]?.groupName).toBe(groupName);
});

test("an overtaken look at the case ID changes nothing, and until the newest is done nothing is registered", async () => {
  const index = await open("山田家.zelkora");
  // Both looks are held back, so the test decides when each is answered: first the one for 2001,
  // which has been overtaken by then, and later the one for 9999.
  const answerFirst = index.hold("listCases");
  await typeCaseId("2001");
  await eventually(() => expect(index.requests("listCases")).toHaveLength(1));
  const answerNewest = index.hold("listCases");
  await typeCaseId("9999");
  answerFirst();
  await press("personIndexRegisterSubmit");
  expect(error()).toContain("案件IDの登録状況を確認しています。");
  // The answer for 2001 has arrived, but the dialog still waits for the one that belongs to the
  // present ID.
  expect(state()).toBe("案件IDを確認しています…");
  answerNewest();
  await eventually(() => expect(state()).toBe("この案件IDは未登録です。新規に登録します。"));
  // The group of 2001 would have opened these fields if its late answer had been used.
  expect(isShown("personIndexGroupFields")).toBe(false);
});

test("a no sends nothing more and keeps the dialog as it was; a question that waits holds up nothing", async () => {
  const index = await open();
  // The stored case now has two people, while the open project has only L0001. Registering would
  // therefore remove L0002, which leads to a second question.
  index.data = indexOf({ ...STORED, people: people("L0001 山田太郎", "L0002 山田花子") });
  await isKnown();
  await press("personIndexRegisterSubmit");
  await press("zkAppModalConfirmNo");
  // A no to the first question comes before any request.
  expect(index.requests("registerCase")).toEqual([]);

  // In each round the first yes sends a request, and the answer to it is the question about 山田花子.
  // A no there keeps the dialog open for the next round; a yes sends the request again with the
  // consent and closes the dialog.
  for (const answer of ["No", "Yes"]) {
    await press("personIndexRegisterSubmit");
    await press("zkAppModalConfirmYes");
    await eventually(() => expect(byId("zkAppModalConfirmText").textContent).toContain("・山田花子（L0002）"));
    // While the question waits for the user no operation counts as running.
    expect(isHeavyOperationActive()).toBe(false);
    await press(`zkAppModalConfirm${answer}`);
    await eventually(() => expect(isShown("personIndexRegisterSubmit")).toBe(answer === "No"));
  }
  // Each submission asks anew.
  expect(index.requests("registerCase").map((request) => request.confirmRemoval)).toEqual([undefined, undefined, true]);
  // Only the person of the open project is left, so the removal took place.
  expect([...index.data.records.values()].map((record) => record.personId)).toEqual(["L0001"]);
  await press("zkAppModalAlertOk");
});

test("a click beside the dialog drops no input, and a failure is told even when it is closed", async () => {
  const index = await open();
  await isKnown();
  await userEvent.fill(byId("personIndexCaseName"), "山田太郎家");
  // A point near the corner of the backdrop, outside the dialog box.
  const beside = { position: { x: 5, y: 5 } };
  await userEvent.click(byId("personIndexRegisterBackdrop"), beside);
  expect(isShown("personIndexRegisterForm")).toBe(true);

  // The reply is held back so that the dialog can be closed while the registration is still
  // running; it then arrives as a failure.
  const release = index.hold("registerCase");
  index.error = "案件情報を保存できません。";
  await press("personIndexRegisterSubmit");
  await press("zkAppModalConfirmYes");
  await eventually(() => expect(index.requests("registerCase")).toHaveLength(1));
  expect(isHeavyOperationActive()).toBe(true);
  await press("personIndexRegisterClose");
  expect(isShown("personIndexRegisterForm")).toBe(false);
  release();
  await eventually(() => expect(byId("zkAppModalAlertText").textContent).toBe("案件情報を保存できません。"));
  await press("zkAppModalAlertOk");

  // Opened again and left without input, the dialog does close on the same click.
  await openPersonIndexRegisterDialog();
  await userEvent.click(byId("personIndexRegisterBackdrop"), beside);
  expect(isShown("personIndexRegisterForm")).toBe(false);
});

test("a year has four digits, however they are typed", async () => {
  await open("2002.zelkora");
  await isKnown();
  await press("personIndexGroupToggle");
  // Opening the group fields puts the focus into the year, so the keys go there. The full-width
  // digits become 20, and 年 is dropped.
  await userEvent.keyboard("２０年");
  expect(value("personIndexFiscalYear")).toBe("20");
  await press("personIndexRegisterSubmit");
  expect(error()).toBe("年度は半角数字4桁で入力してください。");
  // Typed without a click: the refusal has to leave the focus in the year, so that these digits
  // complete 20 to 2026.
  await userEvent.keyboard("２６");
  expect(value("personIndexFiscalYear")).toBe("2026");
});

test("an existing group is picked, and Escape closes the picker alone", async () => {
  await open("2002.zelkora");
  await isKnown();
  await press("personIndexGroupPick");
  // The picker goes away without a choice and the group fields stay closed. The next press of the
  // same button works only if the registration dialog is still open.
  await userEvent.keyboard("{Escape}");
  expect([isShown("personIndexGroupPickerHost"), isShown("personIndexGroupFields")]).toEqual([false, false]);
  await press("personIndexGroupPick");
  // Case 2002 has no group and the picker leaves such cases out, so the group of 2001 is the only
  // row.
  const groups = await eventually(() => {
    const rows = document.querySelectorAll("#personIndexGroupPickerHost .person-index-pickable");
    expect(rows).toHaveLength(1);
    return rows;
  });
  await userEvent.click(groups[0]!);
  expect([value("personIndexFiscalYear"), value("personIndexGroupName")]).toEqual(["2026", "相続登記"]);
});
