/**
 * Builds a ZIP archive in memory without compressing anything. Each entry becomes a local header
 * followed by its bytes; after all of them comes the directory, which repeats the header data and
 * adds where each entry starts, and then the end record. Numbers are written lowest byte first, in
 * 16 or 32 bits, so counts, lengths and offsets have to fit these widths.
 */
export interface ZipEntry {
  readonly name: string;
  readonly text: string;
}

/** An archive of texts, stored as they are. `time` is what all of them bear as the time of their last change. */
export function buildZip(entries: readonly ZipEntry[], time: Date): Uint8Array<ArrayBuffer> {
  const stamp = dosDateTime(time);
  let offset = 0;
  const files = entries.map(({ name, text }) => {
    const [nameBytes, data] = [utf8Bytes(name), utf8Bytes(text)];
    const [size, nameSize] = [word(data.length), half(nameBytes.length)];
    // Both headers hold these fields in this order. The size stands twice because stored data is
    // as long as the original.
    const shared = [half(20), half(UTF8_NAMES), half(0), ...stamp, word(crc32(data)), size, size, nameSize, half(0)];
    const local = joinBytes([word(0x04034b50), ...shared, nameBytes, data]);
    const central = [
      word(0x02014b50),
      half(20),
      ...shared,
      half(0),
      half(0),
      half(0),
      word(0),
      word(offset),
      nameBytes,
    ];
    // Moved on only after the directory record is built, which needs the start of its own entry. A
    // name of 5 bytes with 2 bytes of text takes 30 + 5 + 2 = 37, so the next entry starts at 37.
    offset += local.length;
    return { local, central: joinBytes(central) };
  });
  const directory = joinBytes(files.map(({ central }) => central));
  const count = half(entries.length);
  const end = [word(0x06054b50), half(0), half(0), count, count, word(directory.length), word(offset), half(0)];
  return joinBytes([...files.map(({ local }) => local), directory, ...end]);
}

const UTF8_NAMES = 0x0800;

/** Local time and date, of which the format knows every second second since 1980. */
function dosDateTime(time: Date): readonly Uint8Array[] {
  // An earlier year would give a negative number, so it counts as 1980.
  const year = Math.max(1980, time.getFullYear());
  // 13:45:31 gives 26624 + 1440 + 15 = 28079; the odd second is lost.
  return [
    half((time.getHours() << 11) | (time.getMinutes() << 5) | (time.getSeconds() >> 1)),
    half(((year - 1980) << 9) | ((time.getMonth() + 1) << 5) | time.getDate()),
  ];
}

const encoder = new TextEncoder();

function utf8Bytes(text: string): Uint8Array {
  return encoder.encode(text);
}

function half(value: number): Uint8Array {
  return Uint8Array.of(value & 0xff, (value >> 8) & 0xff);
}

function word(value: number): Uint8Array {
  return Uint8Array.of(value & 0xff, (value >> 8) & 0xff, (value >> 16) & 0xff, value >>> 24);
}

function joinBytes(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let offset = 0;
  for (const part of parts) {
    whole.set(part, offset);
    offset += part.length;
  }
  return whole;
}

const CRC_TABLE = Uint32Array.from({ length: 256 }, (_, byte) => {
  let value = byte;
  for (let bit = 0; bit < 8; bit += 1) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1;
  return value;
});

function crc32(bytes: Uint8Array): number {
  let value = 0xffffffff;
  for (const byte of bytes) value = CRC_TABLE[(value ^ byte) & 0xff]! ^ (value >>> 8);
  // XOR gives a signed number in JavaScript; the shift by zero makes it unsigned.
  return (value ^ 0xffffffff) >>> 0;
}
