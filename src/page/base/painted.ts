/** Settled once the page has drawn what it shows now: a task after the next frame. A window that nobody sees draws none. */
export async function painted(): Promise<void> {
  await Promise.race([new Promise((resolve) => requestAnimationFrame(resolve)), pause(100)]);
  await pause(0);
}

export function pause(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
