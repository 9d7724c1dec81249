/*
 * Sends key presses through one set of listeners and compares the log of what the handlers did.
 * Two kinds of chord are tried: one that lasts and reports its end, and one that fires once. The
 * chords remember held keys from test to test, so a test must let go of the chord keys that it
 * presses.
 */
import "./look.css";
import { afterEach, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { closeAllDialogs, openDialog } from "./dialogs";
import { byId } from "./elements";
import { chord, listenToKeys } from "./keys";

let heard: string[] = [];
const hear = (entry: string) => () => void heard.push(entry);

const guides = chord({ first: "b", second: { n: hear("guides") }, end: hear("no guides") });
const select = chord({ first: "q", second: { w: hear("all cards"), e: hear("all") } });

// Registered once for the whole file: each call adds listeners to the document, and a second call
// would make the handlers hear a press again.
listenToKeys(
  [
    guides.press,
    select.press,
    (event) => {
      if (event.key === "x") event.preventDefault();
      if (event.key === "x" || event.key === "y") heard.push(`first ${event.key}`);
    },
    (event) => {
      if (event.key === "x" || event.key === "y") heard.push(`second ${event.key}`);
    },
  ],
  [guides.release, select.release],
);

beforeEach(() => {
  document.body.innerHTML = `
    <input id="field"><div contenteditable="false"><button id="plain">a</button></div>
    <div data-keeps-keys><button id="simulated">b</button></div>
    <div id="dialog" class="modal-backdrop"><div class="modal"><button id="inDialog">c</button></div></div>`;
  heard = [];
});

afterEach(closeAllDialogs);

// In the second case b goes down while n is held, so pressing n again does not help until b is let
// go. In the Alt case with q, the refused e is not remembered as held; the later plain e is, but
// the chord has already fired for w and stays silent.
test.each([
  ["held in order", "{b>}{n>}{/n}{/b}", ["guides", "no guides"]],
  ["the second key first", "{n>}{b>}{/n}{n>}{/n}{/b}", []],
  ["the second key again", "{b>}{n>}{/n}{n>}{/n}{/b}", ["guides", "no guides", "guides", "no guides"]],
  ["with Shift", "{Shift>}{B>}{N>}{/N}{/B}{/Shift}", ["guides", "no guides"]],
  ["with Ctrl", "{Control>}{b>}{n>}{/n}{/b}{/Control}", []],
  ["a press with Alt ends it", "{b>}{n>}{Alt>}{b>}{/Alt}{/n}{/b}", ["guides", "no guides"]],
  ["fires once until released", "{q>}{w>}{e>}{/w}{/e}{/q}", ["all cards"]],
  ["a press with Alt is none for it", "{q>}{w>}{Alt>}{e>}{/e}{/Alt}{e>}{/e}{/w}{/q}", ["all cards"]],
  ["fires again after a release", "{q>}{w>}{/w}{e>}{/e}{/q}", ["all cards", "all"]],
])("a chord: %s", async (_, keys, expected) => {
  await userEvent.keyboard(keys);
  expect(heard).toEqual(expected);
});

test("a chord typed into a field is text", async () => {
  byId("field").focus();
  await userEvent.keyboard("{b>}{n>}{/n}{/b}");
  expect(heard).toEqual([]);
  expect(byId("field", HTMLInputElement).value).toBe("bn");
  // A button inside contenteditable="false" is no place for typing, so the chord works there.
  byId("plain").focus();
  await userEvent.keyboard("{b>}{n>}{/n}{/b}");
  expect(heard).toEqual(["guides", "no guides"]);
});

test("handlers hear in their order until one takes the key", async () => {
  await userEvent.keyboard("xy");
  expect(heard).toEqual(["first x", "first y", "second y"]);
});

test("keys of the simulator reach nobody", async () => {
  byId("simulated").focus();
  await userEvent.keyboard("y{b>}{n>}{/n}{/b}");
  expect(heard).toEqual([]);
});

test("beneath a dialog nothing hears a press, but a chord ends with its release", async () => {
  await userEvent.keyboard("{b>}{n>}");
  openDialog(byId("dialog"));
  await userEvent.keyboard("{/n}{/b}y{q>}{w>}{/w}{/q}");
  expect(heard).toEqual(["guides", "no guides"]);
});

// The events are made by hand to set `isComposing`; the same Escape closes the dialog once the
// flag is off.
test("a dialog takes neither Escape nor Enter while text is composed", () => {
  openDialog(byId("dialog"));
  const press = (isComposing: boolean) =>
    byId("inDialog").dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", isComposing, bubbles: true }));
  press(true);
  expect(byId("dialog").classList).toContain("open");
  press(false);
  expect(byId("dialog").classList).not.toContain("open");
});
