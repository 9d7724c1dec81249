import { element } from "../base/elements";

/** A person's ID that opens his card when it is pressed. */
export function createIdLink(personId: string, openPerson: (personId: string) => void): HTMLButtonElement {
  const link = element(
    "button",
    {
      type: "button",
      class: "link-btn koseki-open-id-btn",
      "data-ledger-id": personId,
      title: "クリックで人物カードを開く",
    },
    personId,
  );
  link.addEventListener("click", () => openPerson(personId));
  return link;
}
