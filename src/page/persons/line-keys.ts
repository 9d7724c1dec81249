/**
 * The persons whom the key of a line part names: "marriage:L0001↔L0002:primary", "bundle:L0001+L0002:child:L0003",
 * "parent-child:L0001→L0003" or "single-parent-bracket:L0001". A person without an ID stood there as "name:太郎".
 */
export function personsInLineKey(key: string): readonly string[] {
  return tokensOf(key.trim())
    .map((token) => token.trim())
    .filter((token) => token !== "" && !token.startsWith("name:"));
}

function tokensOf(key: string): readonly string[] {
  const marriage = /^marriage:(.*?)(?::(?:primary|secondary|marriage-wide-hit))?$/s.exec(key);
  if (marriage) return marriage[1]!.split("↔");
  const bundle = /^bundle:(.*?)(?::(?:single-)?(?:stem|trunk)|:(?:child|adoption):([^:]*))?$/s.exec(key);
  if (bundle) return [...bundle[1]!.split("+"), bundle[2] ?? ""];
  const direct = /^(?:parent-child|adoption|single-parent-bracket):(.*)$/s.exec(key);
  return direct ? direct[1]!.split("→") : [];
}
