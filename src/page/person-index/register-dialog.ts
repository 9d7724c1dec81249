/*
 * Shows the form that puts the open project into the person index as one case. The entry function
 * checks that no other work blocks it, that the index answers and that some card has a name;
 * openDialog then takes the project as it stands and builds the window. A submit runs register,
 * which checks the fields in order, asks the user and hands the request to send, and send calls
 * the index again after each further consent. Failures go through fail, into the form or, once the
 * form is gone, also into an alert.
 */
import {
  normalizePersonIndexCaseIdInput,
  PERSON_INDEX_CASE_ID_MAX,
  PERSON_INDEX_CASE_NAME_MAX,
} from "#shared/person-index";
import { button, field } from "../base/dialog-parts";
import { element } from "../base/elements";
import { isHeavyOperationActive, withHeavyOperation } from "../base/heavy-operations";
import { showAlert, showConfirm } from "../base/messages";
import { whileDisabled } from "../base/while-disabled";
import { currentDocument } from "../document/store";
import { requestStatus } from "../koseki/request-rows";
import { isAutoSaveRunning } from "../project/autosave";
import { currentProjectPath } from "../project/session";
import { followCaseId } from "./case-id-check";
import { createGroupFields } from "./group-fields";
import {
  conditionOf,
  type ProjectFile,
  projectFile,
  type RegisterReply,
  type RegisterRequest,
  registeredText,
  registerQuestion,
  registrationRows,
} from "./registration";
import { isYear, requestText, WRONG_YEAR } from "./texts";
import { openIndexWindow, type PersonIndex, personIndex } from "./window";

/** 案件情報登録: puts the persons of the open project into the index as one case. */
export async function openPersonIndexRegisterDialog(): Promise<void> {
  const index = personIndex();
  if (index === undefined) return;
  if (isBlocked()) {
    void showAlert("相続計算、台帳整理、または様式1の詳細読込中です。処理が完了してから案件情報を登録してください。");
    return;
  }
  // The document is read only after this wait, so the cards judged below are those that the
  // project has when the index has answered.
  const status = await index.getStatus();
  if (!status.ok) {
    void showAlert(status.error || "案件情報の状態を確認できませんでした。");
    return;
  }
  const { cards } = currentDocument();
  // No rows can mean no cards at all or only cards without a name; the card count picks the
  // message that fits.
  if (registrationRows(cards).length > 0) openDialog(index);
  else {
    void showAlert(cards.length > 0 ? "氏名が入力された人物カードがありません。" : "登録する人物カードがありません。");
  }
}

function isBlocked(): boolean {
  return isAutoSaveRunning() || isHeavyOperationActive();
}

/** What the user registers is the project as it is now: nobody changes it beneath the dialog. */
function openDialog(index: PersonIndex): void {
  const project = currentDocument();
  // People, request status and path are taken once. A second try from the same dialog sends the
  // same people, with whatever stands in the fields by then.
  const people = registrationRows(project.cards);
  const kosekiStatus = requestStatus(project);
  const file = projectFile(currentProjectPath());

  const caseId = element("input", {
    id: "personIndexCaseId",
    value: file.caseId,
    maxlength: PERSON_INDEX_CASE_ID_MAX,
    required: true,
    placeholder: "例：2001",
    autocomplete: "off",
  });
  const caseName = element("input", {
    id: "personIndexCaseName",
    value: file.caseName,
    maxlength: PERSON_INDEX_CASE_NAME_MAX,
    required: true,
    placeholder: "例：2001_山田家",
    autocomplete: "off",
  });
  const group = createGroupFields(index);
  const state = element("p", {
    id: "personIndexRegisterState",
    class: "person-index-note",
    role: "status",
    hidden: true,
  });
  const error = element("p", { id: "personIndexRegisterError", class: "person-index-error", role: "alert" });
  const cancel = button("キャンセル", { id: "personIndexRegisterCancel" });
  const submit = button("登録する", {
    id: "personIndexRegisterSubmit",
    class: "btn primary",
    type: "submit",
    form: "personIndexRegisterForm",
  });
  const form = element(
    "form",
    { id: "personIndexRegisterForm", class: "person-index-form" },
    field("案件ID", caseId),
    state,
    field("案件名", caseName),
    group.element,
    element(
      "p",
      { class: "person-index-note" },
      summaryText(people.length, project.cards.length, requestText(kosekiStatus)),
    ),
    sourceNote(file),
    error,
  );

  // Input events of the fields bubble up to the form. The proposed values do not count as typed,
  // because a value set by code fires no such event.
  let wasTyped = false;
  form.addEventListener("input", () => {
    wasTyped = true;
  });
  const { close } = openIndexWindow(
    "personIndexRegister",
    "案件情報登録",
    {
      subtitle: "案件情報へ登録します。「案件情報」で各案件情報の確認・検索ができます。",
      width: "narrow",
      body: [form],
      foot: [cancel, submit],
    },
    {
      focus: file.caseId === "" ? caseId : caseName,
      // Escape may close the window even after input. The other ways that ask here are refused as
      // soon as something was typed or the group fields were touched, so that a stray click does
      // not lose the entries.
      mayClose: (by) => by === "escape" || !(wasTyped || group.isTouched()),
    },
  );
  cancel.onclick = () => close();
  const idCheck = followCaseId(index, caseId, state, group);

  // Returns nothing, so register can report a problem and stop in one statement.
  const fail = (text: string) => {
    // A registration goes on when its dialog is closed.
    if (!form.isConnected) void showAlert(text);
    error.textContent = text;
    error.classList.add("visible");
    error.scrollIntoView({ block: "nearest" });
  };
  // The checks run from cheap to costly, and each one ends the attempt at the first problem.
  // Nothing reaches the index before the user has said yes.
  const register = async () => {
    if (isBlocked()) return fail("別の重い処理が開始されました。処理完了後にもう一度実行してください。");
    const id = normalizePersonIndexCaseIdInput(caseId.value);
    const name = caseName.value.trim();
    // The normalized ID is written back, so the user sees what will be sent. An unchanged value is
    // left alone.
    if (id !== caseId.value) caseId.value = id;
    if (id === "" || name === "") return fail("案件IDと案件名を入力してください。");
    // A submit during the ID check is not queued: the user has to press the button again when the
    // check is over.
    if (idCheck.isDue()) {
      return fail("案件IDの登録状況を確認しています。表示が変わってから、もう一度「登録する」を押してください。");
    }
    // Undefined means that there are no group entries. The year is then not checked, and spreading
    // undefined below adds nothing to the request.
    const fields = group.read();
    if (fields !== undefined && !isYear(fields.fiscalYear)) {
      group.fiscalYear.focus();
      return fail(WRONG_YEAR);
    }
    const request: RegisterRequest = {
      caseId: id,
      caseName: name,
      sourceFilePath: file.filePath,
      sourceFileName: file.fileName,
      people,
      kosekiStatus,
      ...fields,
    };
    if (!(await showConfirm(registerQuestion(request, kosekiStatus)))) return;
    error.classList.remove("visible");
    // The button is wrapped around the whole of send, so the questions that send asks fall within
    // that time too.
    const reply = await whileDisabled(submit, () => send(index, request), "登録中…");
    // The user said no to a condition. That is no failure: the dialog stays open and no message
    // appears.
    if (reply === undefined) return;
    if (!reply.ok) return fail(reply.error || "案件情報を登録できませんでした。");
    void showAlert(registeredText(reply));
    close();
  };
  // Guards the whole of register, also the time of the first question, when the button is not yet
  // disabled. The finally below releases it even when register throws; otherwise no later submit
  // would get through.
  let isRegistering = false;
  form.addEventListener("submit", async (event) => {
    event.preventDefault();
    if (isRegistering) return;
    isRegistering = true;
    await register().finally(() => {
      isRegistering = false;
    });
  });
}

/**
 * Sends the registration, again after each thing that the user agreed to. Undefined when he did not. While he thinks, the
 * project is kept as always, and the window closes without delay.
 */
async function send(index: PersonIndex, request: RegisterRequest): Promise<RegisterReply | undefined> {
  const reply = await withHeavyOperation("person-index-register", () => index.registerCase(request));
  const condition = conditionOf(reply, request);
  if (condition === undefined) return reply;
  // Each yes is added to a copy of the request, so earlier ones are kept. With a changed name and
  // missing people there are two questions and three calls: without flags, with
  // confirmCaseNameChange, then with both. conditionOf skips a flag already set, which ends the
  // recursion.
  return (await showConfirm(condition.question)) ? send(index, { ...request, ...condition.yes }) : undefined;
}

/**
 * With 5 cards of which 3 have a name, the first line says 3人 and adds that 2件 are left out. With
 * equal counts the addition is dropped.
 */
function summaryText(named: number, all: number, requests: string): string {
  const unnamed = all > named ? `（氏名が未入力の${all - named}件は登録しません）` : "";
  return [
    `登録対象：${named}人${unnamed}`,
    requests,
    "識別キー：案件ID＋人物ID",
    "同じ案件ID・人物IDを再登録した場合は、重複させず最新情報へ更新します。",
  ].join("\n");
}

function sourceNote({ filePath, fileName }: ProjectFile): HTMLElement {
  if (filePath !== "") return element("p", { class: "person-index-note" }, `元案件ファイル：${fileName}\n${filePath}`);
  const text = "先に作業データの「保存」を行ってから、案件情報登録を行うことをお薦めします。";
  return element("p", { class: "person-index-note warning" }, text);
}
