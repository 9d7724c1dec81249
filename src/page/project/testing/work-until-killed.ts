import { familyDocument } from "../../persons/testing/family";
import { addPerson, isKept, press, runProgram } from "./program";

// A process of its own, for a test that kills it. It saves a chart under the password "秘密" and goes on working on it.

const [userData = "", projectFile = ""] = process.argv.slice(2);
const { platform, page } = await runProgram(userData);
const { cards } = familyDocument({ 山田太郎: { decedent: true, spouse: "山田花子", children: ["山田一郎"] } });
await page.evaluate(`restoreAppState(${JSON.stringify({ cards })})`);

platform.answers.push(projectFile);
await press(page, "#saveFileBtn", "#cryptoChoiceBackdrop.open");
await page.click("#cryptoChoiceEncrypted");
for (const _ of ["password", "repetition"]) {
  await page.keyboard.type("秘密");
  await page.keyboard.press("Enter");
}
await isKept(page, "山田一郎");
await addPerson(page, "山田二郎");
await isKept(page, "山田二郎");
process.send?.(page.browser().process()?.pid);
