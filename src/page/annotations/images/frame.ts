import { clamp } from "../../base/numbers";
import {
  type Box,
  middleOf,
  PAGE_GAP,
  PAGE_HEIGHT,
  PAGE_WIDTH,
  type PageCounts,
  PITCH_X,
  PITCH_Y,
  type Point,
  type Size,
} from "../../base/paper-geometry";

/** The side or corner by which a frame is pulled, clockwise from the top left. */
export const HANDLES = ["nw", "n", "ne", "e", "se", "s", "sw", "w"] as const;
export type Handle = (typeof HANDLES)[number];

/** Half a page. */
const LARGEST_AREA = (PAGE_WIDTH * PAGE_HEIGHT) / 2;
const SMALLEST: Size = { width: 80, height: 60 };
const FIRST: Size = { width: 420, height: 320 };

/** The page on which a point lies; the far half of a gap belongs to the page after it. */
export function getNearestPaperRect({ x, y }: Point, { cols, rows }: PageCounts): Box {
  return {
    left: pageAt(x, PAGE_WIDTH, cols) * PITCH_X,
    top: pageAt(y, PAGE_HEIGHT, rows) * PITCH_Y,
    width: PAGE_WIDTH,
    height: PAGE_HEIGHT,
  };
}

/** The frame with which a capture begins: in the middle of a page. */
export function firstFrame(page: Box): Box {
  const left = page.left + (page.width - FIRST.width) / 2;
  const top = page.top + (page.height - FIRST.height) / 2;
  return normalizeCaptureFrame({ left, top, ...FIRST }, page);
}

/** A frame moved as a whole. It changes to another page when its middle does. */
export function moveCaptureFrame(frame: Box, dx: number, dy: number, pages: PageCounts): Box {
  const moved = { ...frame, left: frame.left + dx, top: frame.top + dy };
  return normalizeCaptureFrame(moved, getNearestPaperRect(middleOf(moved), pages));
}

/** A frame pulled by a handle. It stays on its page, and the edges that are not pulled stay where they are. */
export function resizeCaptureFrame(handle: Handle, frame: Box, dx: number, dy: number, pages: PageCounts): Box {
  const page = getNearestPaperRect(middleOf(frame), pages);
  const [isWest, isEast] = [handle.includes("w"), handle.includes("e")];
  const [isNorth, isSouth] = [handle.includes("n"), handle.includes("s")];
  const right = frame.left + frame.width;
  const bottom = frame.top + frame.height;
  const pulledX = clamp((isWest ? frame.left : right) + dx, page.left, page.left + page.width);
  const pulledY = clamp((isNorth ? frame.top : bottom) + dy, page.top, page.top + page.height);
  let width = isWest ? right - pulledX : isEast ? pulledX - frame.left : frame.width;
  let height = isNorth ? bottom - pulledY : isSouth ? pulledY - frame.top : frame.height;
  width = Math.max(SMALLEST.width, width);
  height = Math.max(SMALLEST.height, height);
  if (width * height > LARGEST_AREA) {
    if (handle.length === 2) ({ width, height } = withinArea({ width, height }));
    else if (isWest || isEast) width = Math.max(SMALLEST.width, LARGEST_AREA / height);
    else height = Math.max(SMALLEST.height, LARGEST_AREA / width);
  }
  const left = isWest ? right - width : frame.left;
  const top = isNorth ? bottom - height : frame.top;
  return normalizeCaptureFrame({ left, top, width, height }, page);
}

/** A frame in whole px that lies on the page, neither too small nor too large. */
function normalizeCaptureFrame(frame: Box, page: Box): Box {
  const { width, height } = withinArea({
    width: clamp(frame.width, SMALLEST.width, page.width),
    height: clamp(frame.height, SMALLEST.height, page.height),
  });
  return {
    left: Math.round(clamp(frame.left, page.left, page.left + page.width - width)),
    top: Math.round(clamp(frame.top, page.top, page.top + page.height - height)),
    width: Math.round(width),
    height: Math.round(height),
  };
}

function pageAt(position: number, length: number, count: number): number {
  const pitch = length + PAGE_GAP;
  const page = clamp(Math.floor(position / pitch), 0, count - 1);
  const isNearNext = position - page * pitch - length > PAGE_GAP / 2;
  return isNearNext && page < count - 1 ? page + 1 : page;
}

function withinArea({ width, height }: Size): Size {
  const scale = Math.min(1, Math.sqrt(LARGEST_AREA / (width * height)));
  return { width: width * scale, height: height * scale };
}
