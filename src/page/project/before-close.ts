const savers = new Set<() => Promise<unknown>>();

/**
 * Has something else than the chart saved when the window closes. There is no time for a question then. Gives back what
 * takes this away again.
 */
export function beforeClose(save: () => Promise<unknown>): () => void {
  savers.add(save);
  return () => void savers.delete(save);
}

/** What cannot be saved does not keep the window open. */
export async function saveBeforeClose(): Promise<void> {
  await Promise.allSettled([...savers].map((save) => save()));
}
