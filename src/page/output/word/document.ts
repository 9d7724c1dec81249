/*
 * Turns a picture of the chart into one HTML text with VML shapes, laid out page by page.
 * drawPages first sorts everything onto pages: cards, texts, masks and pictures are finished there
 * in the page's own points, while line segments stay in canvas pixels. wordDocument then walks the
 * pages in order, moves the segments to their page and numbers them. The images passed in must
 * come from wordImages for the same picture, since their content IDs are written into the text.
 */
import type { Box, Place } from "../../base/paper-geometry";
import { pageOrigins } from "../../base/paper-geometry";
import type { DisplaySettings } from "../../document/types";
import { type ChartPicture, seenBox } from "../chart-picture";
import { owningPage, pagesUnder } from "../used-pages";
import { cardShape } from "./card";
import { annotationSegments, type LineMode, lineShape, relationshipSegments, type Segment } from "./lines";
import { type Markup, write } from "./markup";
import { imageShape, maskShape, textShape } from "./objects";
import { boxOn, pointOn } from "./page";
import { styleSheet } from "./style-sheet";

/** A captured picture. The text names it by its content ID. */
export interface WordImage {
  readonly contentId: string;
  readonly fileName: string;
  readonly src: string;
  /**
   * In canvas pixels, like the boxes of cards. It becomes points when the picture is put on its
   * page.
   */
  readonly box: Box;
}

/** The pictures of the chart, which go into the file beside its text. */
export function wordImages({ objects }: ChartPicture): readonly WordImage[] {
  // A picture without a source is dropped before the numbering, so the names run on without a gap
  // and no shape refers to a part that has no data.
  const images = objects.flatMap((object) => (object.kind === "image" && object.src !== "" ? [object] : []));
  return images.map(({ src, box }, index) => {
    const name = `zk-raster-${index + 1}`;
    return { contentId: `${name}@zelkora.local`, fileName: `${name}.png`, src, box };
  });
}

/** The chart as a text that Word opens: HTML with a division for each page, in which every shape has its place. */
export function wordDocument(
  picture: ChartPicture,
  images: readonly WordImage[],
  display: DisplaySettings,
  mode: LineMode,
): string {
  const pages = drawPages(picture, images, display);
  let lines = 0;
  const divisions = pages.map(({ origin, shapes }, index) => {
    const drawn = shapes.map((shape) => {
      if ("markup" in shape) return shape.markup;
      // The same segment object can stand on several pages, so its ends are converted into a new
      // object for each of them. The weight is in points already and stays as it is.
      const [from, to] = [pointOn(origin, shape.from), pointOn(origin, shape.to)];
      // The count is kept outside the loop over pages, so a line that crosses two pages gets two
      // different IDs.
      return lineShape({ ...shape, from, to }, lines++, mode).markup;
    });
    const anchor = write("div", { class: "word-page-anchor" }, "\u00a0").markup;
    const numbers = { "data-paper-page": String(index + 1), "data-paper-pages": String(pages.length) };
    return write("div", { class: "WordSection1", ...numbers }, { markup: [anchor, ...drawn].join("\n") }).markup;
  });
  // The shapes use the prefixes v: and o:, which need the namespaces declared on the html element.
  return `<!DOCTYPE html>
<html lang="ja" xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:w="urn:schemas-microsoft-com:office:word" xmlns:v="urn:schemas-microsoft-com:vml">
<head>
<meta charset="utf-8">
<title>相続関係図 Word出力</title>
<!--[if gte mso 9]><xml><w:WordDocument><w:View>Print</w:View><w:Zoom>100</w:Zoom><w:DoNotOptimizeForBrowser/></w:WordDocument></xml><![endif]-->
<style>
${styleSheet(display)}
</style>
</head>
<body>
${TEXT_BOX_TYPE}
${divisions.join(PAGE_BREAK)}
</body>
</html>`;
}

const TEXT_BOX_TYPE =
  '<!--[if gte mso 9]><xml><v:shapetype id="_x0000_t202" coordsize="21600,21600" o:spt="202" path="m,l,21600r21600,l21600,xe"><v:stroke joinstyle="miter"/><v:path gradientshapeok="t" o:connecttype="rect"/></v:shapetype></xml><![endif]-->';
/**
 * Joined between the divisions, so none follows the last page and a single page has none.
 */
const PAGE_BREAK = '\n<br clear="all" style="mso-special-character:line-break;page-break-before:always">\n';

interface Page {
  readonly origin: Place;
  /** Finished shapes, and lines that get their numbers when all pages are known. */
  readonly shapes: (Markup | Segment)[];
}

/** Lines and masks stand on every page that they reach, everything else on the page of its middle. */
function drawPages(picture: ChartPicture, images: readonly WordImage[], display: DisplaySettings): readonly Page[] {
  const { cards, lines, objects } = picture;
  const pages = pageOrigins(picture.pages).map((origin): Page => ({ origin, shapes: [] }));
  const addLines = (segments: readonly Segment[]) => {
    for (const segment of segments) {
      for (const page of pagesUnder(boxOf(segment), picture.pages)) pages[page]!.shapes.push(segment);
    }
  };
  const addBox = (box: Box, draw: (onPage: Box) => Markup) => {
    const page = pages[owningPage(box, picture.pages) ?? -1];
    // A box without an owning page ends up at index -1, where there is no page, and is left out
    // without an error.
    page?.shapes.push(draw(boxOn(page.origin, box)));
  };

  // The order of these steps decides the order in the text and the line numbers, not what lies in
  // front. That is up to the levels: 8 for these lines, 18 for drawn ones, 22 for masks, 24 for
  // texts and 60 for pictures.
  addLines(lines.flatMap(relationshipSegments));
  for (const card of cards) addBox(card.box, (box) => cardShape(card, box, display));
  for (const object of objects) {
    if (object.kind === "line") addLines(annotationSegments(object));
    else if (object.kind === "mask") {
      // Fewer than three corners enclose no area.
      if (object.points.length < 3) continue;
      for (const { origin, shapes } of pages) shapes.push(maskShape(object.points, origin));
    } else if (object.kind !== "image") addBox(seenBox(object), (box) => textShape(object, box));
  }
  // Pictures come from the prepared list and not from the objects, because the content ID here has
  // to be the one under which the data is packed.
  for (const { contentId, box } of images) addBox(box, (onPage) => imageShape(contentId, onPage));
  return pages;
}

/** A level or upright line counts as 1 px thick. */
function boxOf({ from, to }: Segment): Box {
  // Without the minimum of 1, a level line would give a box of height 0, with no area to compare
  // with a page.
  return {
    left: Math.min(from.x, to.x),
    top: Math.min(from.y, to.y),
    width: Math.max(1, Math.abs(to.x - from.x)),
    height: Math.max(1, Math.abs(to.y - from.y)),
  };
}
