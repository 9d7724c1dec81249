/*
 * Reads the imports of the sources under `src` as text and holds them to three rules: floors,
 * rooms and no circles. The map of imports is built once, when the module loads, and the tests
 * only read it. The first test judges pairs of files by the lists in BUILDINGS, the second
 * compares the top folders of `page/` by their order in ROOMS, and the third walks the map in
 * depth. Each collects its findings as text and expects an empty list, so that a failure names the
 * files.
 */
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { posix } from "node:path";
import { expect, test } from "vitest";

/** From the lowest floor up: a module imports from its own floor and from those before it in the same list. */
const BUILDINGS = [
  [
    ...[/^shared\//, /^page\/base\//, /^page\/document\//, /^page\/persons\//],
    ...[/^page\/heirs\/law\//, /^page\/heirs\/descent\//, /^page\/heirs\/old-law\//, /^page\/heirs\/ranks\//],
    ...[/^page\/heirs\/row\//, /^page\/heirs\//],
    ...[/^page\/.+\//, /^page\//],
  ],
  [/^shared\//, /^backend\/platform\//, /^backend\//],
];

/** The rooms of the page from the top: each imports only from those below it. */
const ROOMS = [
  "diagnostics",
  "simulator",
  "output",
  "ledger",
  "inheritance",
  "person-index",
  "koseki",
  "annotations",
  "editor",
  "project",
  "layout",
  "lines",
  "canvas",
  "heirs",
  "persons",
  "document",
  "base",
];

const imports = new Map(sourceFiles().map((file) => [file, importedFiles(file)]));

test("no module imports from a higher floor, from the other half of the program, or from test helpers", () => {
  const wrong = [...imports].flatMap(([file, imported]) =>
    isForTests(file) ? [] : imported.filter((other) => !mayImport(file, other)).map((other) => `${file} → ${other}`),
  );
  expect(wrong).toEqual([]);
});

test("no room of the page imports from a room above it", () => {
  const roomOf = (file: string) => /^page\/([^/]+)\//.exec(file)?.[1];
  const wrong = [...imports].flatMap(([file, imported]) => {
    const room = roomOf(file);
    if (room === undefined || isForTests(file)) return [];
    // For `heirs`, at index 13, these are the 13 names from `diagnostics` to `canvas`.
    const above = ROOMS.slice(0, ROOMS.indexOf(room));
    return imported.filter((other) => above.includes(roomOf(other) ?? "")).map((other) => `${file} → ${other}`);
  });
  expect(wrong).toEqual([]);
  const rooms = [...imports.keys()].map(roomOf).filter((room) => room !== undefined && room !== "testing");
  // A folder that ROOMS does not list fails here, so a new one has to be given its place first.
  expect(rooms.filter((room) => !ROOMS.includes(room!))).toEqual([]);
});

test("no module imports itself in a circle", () => {
  const done = new Set<string>();
  const circles: string[] = [];
  const visit = (file: string, path: readonly string[]) => {
    // Must come before the look at `done`: a file on the path is already in `done`, and the circle
    // would go unseen. For a → b → a the path is [a, b] when a comes again.
    if (path.includes(file)) circles.push([...path.slice(path.indexOf(file)), file].join(" → "));
    if (done.has(file)) return;
    done.add(file);
    for (const other of imports.get(file) ?? []) visit(other, [...path, file]);
  };
  for (const file of imports.keys()) visit(file, []);
  expect(circles).toEqual([]);
});

function mayImport(file: string, other: string): boolean {
  if (isForTests(other)) return false;
  return BUILDINGS.some((floors) => {
    // The first pattern that fits counts, so `page/heirs/row/` has to stand before `page/heirs/`.
    // A page file and a backend file share no list and fail in both.
    const [own, its] = [file, other].map((path) => floors.findIndex((floor) => floor.test(path)));
    return own !== -1 && its !== -1 && its! <= own!;
  });
}

function isForTests(file: string): boolean {
  return /(^|\/)testing\/|\.test\.ts$/.test(file);
}

function sourceFiles(): readonly string[] {
  const files = readdirSync("src", { recursive: true, encoding: "utf8" });
  return files.map((file) => file.replaceAll("\\", "/")).filter((file) => /\.(ts|mjs)$/.test(file));
}

/** What a file imports from `src` in any way, also types, styles and texts. */
function importedFiles(file: string): readonly string[] {
  const paths = readFileSync(`src/${file}`, "utf8").matchAll(/\b(?:from|import)\s*\(?\s*"([.#][^"?]*)/g);
  // Names must come out like the keys of the map, or the walk for circles breaks off: `./item` in
  // `page/annotations/` becomes `page/annotations/item.ts`.
  return [...paths]
    .map(([, path = ""]) => (path.startsWith("#") ? path.slice(1) : posix.join(posix.dirname(file), path)))
    .filter((other) => !other.startsWith("../"))
    .map((other) => (existsSync(`src/${other}.ts`) ? `${other}.ts` : other));
}
