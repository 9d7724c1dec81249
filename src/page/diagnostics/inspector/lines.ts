/* The parts of the text report. */

export type Lines = readonly string[];

export function section(heading: string, lines: Lines): Lines {
  // The empty string leaves a blank line before each heading.
  return ["", `【${heading}】`, ...lines];
}

export function list(heading: string, items: Lines): Lines {
  // Numbers start at 1, so the first item reads "1. …".
  return section(heading, items.length === 0 ? ["なし"] : items.map((item, place) => `${place + 1}. ${item}`));
}

export function reasonLine({ reason }: { readonly reason?: string }): Lines {
  return reason ? [`理由：${reason}`] : [];
}
