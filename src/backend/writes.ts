const running = new Set<Promise<unknown>>();

/** Lets the program end only after this file is written, or could not be. */
export function trackWrite<Result>(write: Promise<Result>): Promise<Result> {
  const ended = () => running.delete(write);
  running.add(write);
  write.then(ended, ended);
  return write;
}

/** Waits until no file is being written, also for writes that begin meanwhile. */
export async function allWritten(): Promise<void> {
  while (running.size > 0) await Promise.allSettled(running);
}
