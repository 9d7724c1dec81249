// What a build may set. The running program takes none of it from the user's environment.

/**
 * How the data of this user are encrypted. Never change it once data exist: whatever was encrypted before would be lost.
 */
export const protection = {
  /** Marks a key that the system's protected storage keeps. */
  storedKeyMode: "protectedStorage",
  /** The key for a computer without protected storage is derived from these and from the computer. */
  productTag: "zelkora-q4",
  salt: "tobrin-vexal-q9-dunmarsh-wickeouy",
  scryptCosts: { N: 16384, r: 8, p: 1 },
} as const;

/** The companion program for 外字, a separate executable in the folder "tools". */
export const companion = {
  packagedFileName: "Glyphmint.exe",
  developmentFileName: "Glyphmint_Portable_1.2.1.exe",
} as const;

/** The SHA-256 of the companion program in lower-case hexadecimal digits. Empty: no file is accepted. */
export const GAIJI_APP_EXPECTED_SHA256: string = "";
