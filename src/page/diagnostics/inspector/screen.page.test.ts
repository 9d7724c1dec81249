/*
 * Drives the inspection screen by pressing its buttons and reading labels, badges and panel text
 * back. The tests share one page and need their order: the first adds the launching button and
 * installs the screen, and the later two press that button.
 */
import { beforeAll, expect, test, vi } from "vitest";
import { byId, element } from "../../base/elements";
import { replaceDocument } from "../../document/store";
import { familyDocument } from "../../persons/testing/family";
import { startPage } from "../../testing/start-page";
import { calculationLog } from "../audit/calculation-log";
import { installBrowserUi } from "./screen";

beforeAll(startPage);

/**
 * Counts backdrop and style element together, so one installed screen gives 2 and a second would
 * give more.
 */
const made = () => document.querySelectorAll("#relationshipInspectorBackdrop, #relationshipInspectorStyle").length;
const click = (id: string) => byId(id).click();
/**
 * Finds a badge by the exact heading of its panel. It searches anew at each call because the
 * screen replaces its panels whenever it shows a result.
 */
const badgeOf = (heading: string) => {
  const head = [...document.querySelectorAll(".relationship-common-model-head")].find(
    (each) => each.querySelector("h3")?.textContent === heading,
  );
  return head?.querySelector(".relationship-common-model-badge")?.textContent;
};
const audit = () => badgeOf("相続人判定・法定相続分・共通人物関係データ本番参照");

test("a page without the button gets nothing, one with it the screen once", () => {
  expect(made()).toBe(0);
  document.body.append(element("button", { id: "relationshipInspectorBtn" }));
  installBrowserUi(document);
  installBrowserUi(document);
  expect(made()).toBe(2);
});

test("an inspection, and an audit that shows that it runs", async () => {
  const name = "<b>故</b>";
  const children = [["子", { oneSided: true }]] as const;
  replaceDocument(familyDocument({ 故: { name, decedent: true, death: "平成12年1月1日", children } }));
  click("relationshipInspectorBtn");
  const backdrop = byId("relationshipInspectorBackdrop");
  expect(backdrop.ariaHidden).toBe("false");
  // The tags come back as characters, so the name went into the panel as text and not as markup.
  expect(byId("relationshipInspectorBody").textContent).toContain(`故 ${name}がありません。`);

  replaceDocument(familyDocument({ 故: { decedent: true, death: "平成12年1月1日", children: ["子"] } }));
  click("relationshipInspectorBtn");
  const button = byId("relationshipInspectorRunInheritanceComparison", HTMLButtonElement);
  const label = button.textContent;
  button.click();
  // Nothing is awaited before this: the running state must be there when the click returns.
  expect([button.disabled, button.textContent, audit()]).toEqual([true, "詳細監査を実行中…", "本番参照を検証中"]);
  await vi.waitFor(() => expect(audit()).toBe("詳細監査・共通データと従来方式が一致"));
  expect([button.disabled, button.textContent]).toEqual([false, label]);

  click("relationshipInspectorClearOperationPerf");
  // Clearing the timings redraws the panels but must keep the outcome of the audit.
  expect(audit()).toBe("詳細監査・共通データと従来方式が一致");
  click("relationshipInspectorCloseBottom");
  expect(backdrop.ariaHidden).toBe("true");
});

test("an audit that fails gives its button back", async () => {
  // Throws once from within the audit, so that the screen has to turn an exception into a status.
  vi.spyOn(calculationLog, "record").mockImplementationOnce(() => {
    throw new Error("記録できません");
  });
  click("relationshipInspectorBtn");
  const button = byId("relationshipInspectorRunInheritanceComparison", HTMLButtonElement);
  button.click();
  // The click has already disabled the button, so this wait cannot end before the audit does.
  await vi.waitFor(() => expect(button.disabled).toBe(false));
  expect(audit()).toBe("検証中止");
  expect(byId("relationshipInspectorBody").textContent).toContain("例外が発生しました：記録できません");
});
