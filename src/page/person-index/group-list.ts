/*
 * Opens a window with one row for each group and the tools that write groups to files, read them
 * back and delete them. The window fetches its own rows through list and does so again after a
 * change that affects them. The case list behind it is reached only through cases.change, once the
 * index has answered. The helpers below the window ask the user, send the request and report
 * failures themselves, so their callers only deal with success.
 */
import type { PersonIndexGroupSummary } from "#shared/person-index";
import { button } from "../base/dialog-parts";
import { element } from "../base/elements";
import { showAlert, showConfirm } from "../base/messages";
import { whileDisabled } from "../base/while-disabled";
import { type CaseList, withFilter, withoutGroup } from "./case-list-state";
import { loadGroups } from "./load-groups";
import { askNewPassword } from "./password-prompt";
import { type Group, groupLabel, timeText } from "./texts";
import { chip, openIndexWindow, type PersonIndex, showRows, showWaiting } from "./window";

/** 登録グループ: shows the cases of one group in the case list, and moves groups between computers as files. */
export function openGroupList(index: PersonIndex, cases: CaseList): void {
  const saveAll = button("グループ情報の一括保存");
  const load = button("グループ情報の読込");
  const host = element("div", { class: "person-index-list" });
  const { close } = openIndexWindow(
    "personIndexGroupList",
    "グループ一覧",
    {
      subtitle: "グループ名をクリックすると、一覧表示されます。",
      width: "wide",
      body: [element("div", { class: "person-index-tools" }, saveAll, load), host],
    },
    { stays: true },
  );

  // A failed reply has to carry groups as well, since the rows are made from it in either case.
  // The text tells a failure from an index without cases.
  const list = async () => {
    showWaiting(host, "グループを確認しています…", true);
    const reply = await index.listGroups();
    const text = reply.ok ? "登録されている案件はありません。" : reply.error || "グループ一覧を取得できませんでした。";
    showRows(host, reply.groups.map(rowOf), text);
  };
  const rowOf = (summary: PersonIndexGroupSummary) => {
    // A group has no ID of its own: year and name together identify it, in the filter as in the
    // requests.
    const group = { fiscalYear: summary.fiscalYear, groupName: summary.groupName };
    return createGroupRow(summary, {
      pick() {
        // The window closes at once and does not wait for the case list to be fetched with the new
        // filter.
        close();
        void cases.change((state) => withFilter(state, { group }));
      },
      async save(pressed) {
        const saved = await saveGroups(index, group, pressed);
        // Undefined covers both a cancel and a failure already reported, so nothing is redrawn.
        if (saved === undefined) return;
        // The row tells when its group was last saved, so the rows are fetched again after an
        // export.
        await list();
        void showAlert(saved);
      },
      async remove(pressed) {
        if (!(await removeGroup(index, summary, pressed))) return;
        await list();
        // A filter on this group would have nothing left to show, so the state is passed through
        // withoutGroup.
        void cases.change((state) => withoutGroup(state, group));
        void showAlert(`${groupLabel(group)}の案件情報を削除しました。\n元ファイルは変更していません。`);
      },
    });
  };

  saveAll.onclick = async () => {
    // The empty object leaves year and name out of the request altogether, and so asks for all
    // cases.
    const saved = await saveGroups(index, {}, saveAll);
    if (saved !== undefined) void showAlert(saved);
  };
  load.onclick = async () => {
    const loaded = await loadGroups(index);
    if (loaded === undefined) return;
    // A file can bring new groups and change counts, so these rows are fetched again before the
    // case list is refreshed and the result is told.
    await list();
    void cases.change((state) => state);
    void showAlert(loaded);
  };
  void list();
}

/**
 * The pressed button is handed over so that it can be disabled while its request runs.
 */
interface GroupActions {
  pick(): void;
  save(pressed: HTMLButtonElement): void;
  remove(pressed: HTMLButtonElement): void;
}

/** The cases without a group are one, too, but can only be shown. */
function createGroupRow(group: PersonIndexGroupSummary, actions: GroupActions): HTMLElement {
  // One of the two is enough: year 2026 without a name is a named group. With both empty, the
  // buttons for saving and deleting are disabled and only the label can be clicked.
  const isNamed = group.fiscalYear !== "" || group.groupName !== "";
  const label = button(groupLabel(group), { class: "link-btn" });
  const save = button("グループ情報の保存", { class: "small-btn", disabled: !isNamed });
  const remove = button("グループを削除", { class: "small-btn danger", disabled: !isNamed });
  label.addEventListener("click", () => actions.pick());
  save.addEventListener("click", () => actions.save(save));
  remove.addEventListener("click", () => actions.remove(remove));
  return element(
    "section",
    { class: "person-index-case-row" },
    element("div", { class: "person-index-case-head" }, element("h3", {}, label), chip(`${group.count}案件`, "total")),
    element(
      "div",
      { class: "person-index-actions" },
      element("span", { class: "hint" }, savedText(group)),
      element("div", { class: "button-row" }, save, remove),
    ),
  );
}

/** Writes a group into a file, or all cases without naming one. Gives what the user reads then; undefined if nothing was saved. */
async function saveGroups(
  index: PersonIndex,
  group: Group | Record<string, never>,
  pressed: HTMLButtonElement,
): Promise<string | undefined> {
  // The empty text is a valid answer and means a file without encryption, so the test has to be
  // for undefined and not for a falsy value.
  const password = await askNewPassword();
  if (password === undefined) return undefined;
  const reply = await whileDisabled(pressed, () => index.exportGroup({ ...group, password }));
  if (reply.ok) {
    // The line about the password follows what the reply says was done, not what was typed.
    const encrypted = reply.encrypted ? ["パスワードを設定しました。"] : [];
    return ["グループ情報を保存しました。", `${reply.caseCount}案件`, ...encrypted].join("\n");
  }
  // A cancel was the user's own choice and needs no message.
  if (!reply.canceled) void showAlert(reply.error || "グループ情報を保存できませんでした。");
  return undefined;
}

/**
 * True only when the group was deleted. False stands for a no as well as for a failure, which has
 * been reported by then.
 */
async function removeGroup(
  index: PersonIndex,
  group: PersonIndexGroupSummary,
  pressed: HTMLButtonElement,
): Promise<boolean> {
  // The question also says when the group was last saved to a file, or that it never was, because
  // that copy is what the user could load again after deleting.
  const question = [
    `${groupLabel(group)}\u3000${group.count}案件`,
    savedText(group) || "グループ情報を保存していません。",
    "「案件情報」に登録した情報を削除しますか？",
    "元ファイルは削除されません。",
  ];
  if (!(await showConfirm(question.join("\n")))) return false;
  // Only the two identifying values are sent; the summary also holds the count and the time of the
  // export.
  const { fiscalYear, groupName } = group;
  const reply = await whileDisabled(pressed, () => index.deleteGroup({ fiscalYear, groupName }));
  if (!reply.ok) void showAlert(reply.error || "グループを削除できませんでした。");
  return reply.ok;
}

/**
 * An empty time means the group was not exported. The empty result shows nothing in the row and
 * lets the question put its own sentence in its place.
 */
function savedText({ exportedAt }: PersonIndexGroupSummary): string {
  return exportedAt === "" ? "" : `保存済み：${timeText(exportedAt)}`;
}
