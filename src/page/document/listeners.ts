export interface Listeners<News extends readonly unknown[]> {
  /** Gives back what takes this one registration away again. */
  add(listener: (...news: News) => void): () => void;
  tell(...news: News): void;
}

/** Listeners hear in the order in which they came. One that fails is logged and stops no other. */
export function createListeners<News extends readonly unknown[]>(): Listeners<News> {
  const entries = new Set<{ readonly hear: (...news: News) => void }>();
  return {
    add(listener) {
      const entry = { hear: listener };
      entries.add(entry);
      return () => void entries.delete(entry);
    },
    tell(...news) {
      for (const entry of [...entries]) if (entries.has(entry)) attempt(() => entry.hear(...news));
    },
  };
}

const waiting: (() => void)[] = [];
let busy = false;

/**
 * Runs `step` now or, when another one is still running, right after it: everybody hears of one change before the
 * next one happens.
 */
export function inTurn(step: () => void): void {
  if (busy) {
    waiting.push(step);
    return;
  }
  busy = true;
  try {
    step();
  } finally {
    for (let next = waiting.shift(); next !== undefined; next = waiting.shift()) attempt(next);
    busy = false;
  }
}

function attempt(step: () => void): void {
  try {
    step();
  } catch (error) {
    console.error("[project] a listener failed", error);
  }
}
