import { element } from "../base/elements";
import { type Group, groupLabel } from "./texts";
import { chip, notice, openIndexWindow, type PersonIndex } from "./window";

/** Lets the user choose one of the groups that cases are in; undefined when he closes the window. */
export function pickGroup(index: PersonIndex): Promise<Group | undefined> {
  const host = element(
    "div",
    { id: "personIndexGroupPickerHost", class: "person-index-list" },
    notice("グループを確認しています…"),
  );
  const { answer, close } = openIndexWindow<Group>("personIndexGroupPicker", "既存のグループ", {
    subtitle: "グループ名をクリックして、選択してください。",
    width: "narrow",
    body: [host],
  });
  const list = async () => {
    const reply = await index.listGroups();
    if (!reply.ok) return [notice(reply.error || "グループを取得できませんでした。")];
    const groups = reply.groups.filter(({ fiscalYear, groupName }) => fiscalYear !== "" || groupName !== "");
    if (groups.length === 0) return [notice("登録されているグループはありません。")];
    return groups.map(({ fiscalYear, groupName, count }) => {
      const group = { fiscalYear, groupName };
      return pickRow(groupLabel(group), count, () => close(group));
    });
  };
  void list().then((rows) => host.replaceChildren(...rows));
  return answer;
}

/** A row that is one button, with the number of its cases. */
export function pickRow(label: string, count: number, pick: () => void): HTMLElement {
  const row = element(
    "button",
    { type: "button", class: "person-index-case-row person-index-pickable" },
    element("span", {}, label),
    chip(`${count}案件`, "total"),
  );
  row.addEventListener("click", pick);
  return row;
}
