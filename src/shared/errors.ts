/** What an error says, for the user to read. */
export function errorText(error: unknown): string {
  return (error instanceof Error && error.message) || String(error);
}
