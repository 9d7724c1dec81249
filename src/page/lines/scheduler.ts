/** What decides when the lines are drawn; handed in, so that a test can turn the clock. */
interface SchedulerWorld {
  now(): number;
  /** After so many milliseconds, in the next frame. */
  later(milliseconds: number, run: () => void): void;
  draw(): void;
  isCardPressed(): boolean;
  cardCount(): number;
  /** Hears of each drawing, also of a failed one, and how long it took. */
  drawn(reason: string, duration: number): void;
}

/** Least time from the end of one drawing to the start of the next. */
const NORMAL_MIN_INTERVAL_MS = 24;
const DRAG_MIN_INTERVAL_MS = 90;
/** From so many cards on the lines stand still while a card is pressed. */
const LARGE_DATA_THRESHOLD = 100;

const NO_COUNTS = {
  requests: 0,
  /** Requests that became part of another one's drawing. */
  coalesced: 0,
  /** Requests that something kept back. */
  deferred: 0,
  duringDrawing: 0,
  drawings: 0,
  totalMs: 0,
  maxMs: 0,
};

/** Sees to it that every change is followed by a drawing, and many changes by one. */
export function createLineScheduler(world: SchedulerWorld) {
  const counts = { ...NO_COUNTS };
  let owed: string | undefined;
  let holds = 0;
  let isDrawing = false;
  let isTimerSet = false;
  let drawnAt = -Infinity;

  const waitsForCard = () => world.isCardPressed() && world.cardCount() >= LARGE_DATA_THRESHOLD;
  const isKeptBack = () => holds > 0 || isDrawing || waitsForCard();
  const restOfInterval = () =>
    drawnAt + (world.isCardPressed() ? DRAG_MIN_INTERVAL_MS : NORMAL_MIN_INTERVAL_MS) - world.now();

  const draw = (reason: string) => {
    const start = world.now();
    owed = undefined;
    isDrawing = true;
    try {
      world.draw();
    } catch (error) {
      console.error("[lines] drawing failed", error);
    }
    isDrawing = false;
    drawnAt = world.now();
    const duration = drawnAt - start;
    counts.drawings += 1;
    counts.totalMs += duration;
    counts.maxMs = Math.max(counts.maxMs, duration);
    world.drawn(reason, duration);
    drawWhenDue();
  };

  const drawWhenDue = () => {
    if (owed === undefined || isKeptBack()) return;
    const rest = restOfInterval();
    if (rest <= 0) {
      draw(owed);
    } else if (!isTimerSet) {
      isTimerSet = true;
      world.later(rest, () => {
        isTimerSet = false;
        drawWhenDue();
      });
    }
  };

  /** What nothing keeps back is drawn at once, whenever the last drawing was. */
  const drawOwed = (reason: string) => {
    if (owed !== undefined && !isKeptBack()) draw(reason);
  };

  return {
    /** Something changed that the lines depend on. */
    request(reason: string): void {
      counts.requests += 1;
      const isHeld = holds > 0;
      const isHeldByCard = !isHeld && !isDrawing && waitsForCard();
      if (isHeld || isHeldByCard) counts.deferred += 1;
      if (isDrawing) counts.duringDrawing += 1;
      if (!isHeld && (isDrawing || isHeldByCard || restOfInterval() > 0)) counts.coalesced += 1;
      owed = reason;
      drawWhenDue();
    },

    /** Keeps all drawing back until the function that it gives is called. Then one drawing shows what changed. */
    hold(): (reason: string) => void {
      holds += 1;
      return (reason) => {
        holds -= 1;
        drawOwed(reason);
      };
    },

    /** The card that was pressed is released. */
    cardReleased(): void {
      drawOwed("drag-end");
    },

    counts: (): typeof NO_COUNTS => ({ ...counts }),
    clearCounts(): void {
      Object.assign(counts, NO_COUNTS);
    },
  };
}
