import { findCard } from "../document/cards";
import { registerSection } from "../document/project-file";
import { readRequestRows, withPersonValues } from "./request-rows";

export function installKoseki(): void {
  registerSection("kosekiRequestRows", {
    read: readRequestRows,
    write: (rows, document) => withPersonValues(rows, (personId) => findCard(document, personId)),
  });
}
