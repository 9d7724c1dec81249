/** What the last save did, for the diagnostics. */
export interface PersonSaveRecord {
  readonly checkedAt: string;
}
