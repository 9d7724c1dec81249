import type { DisplaySettings } from "../../document/types";

/** In parts of the font size. */
export const LINE_HEIGHT = { card: 1.3, title: 1.3, text: 1.5, okugaki: 1.7, sticky: 1.5 } as const;

/** Of the × or ○ before a text, in points. */
export const STAMP_SIZE = 27;

/**
 * The rules of the Word file. A style sheet knows no entities, so the font list stands here as it is: the project only
 * holds lists that can end no rule.
 */
export function styleSheet({ personCardFontFamily, personCardFontSizePt }: DisplaySettings): string {
  const family = `font-family:${personCardFontFamily}`;
  const size = `font-size:${personCardFontSizePt}pt`;
  return `@page WordSection1 { size:595.3pt 841.9pt; margin:0; }
html, body { margin:0; padding:0; background:#ffffff; }
body { ${family}; ${size}; }
div { text-autospace:none; }
div.WordSection1 { page:WordSection1; position:relative; width:595.3pt; height:841.9pt; overflow:hidden; page-break-after:always; mso-page-orientation:portrait; }
div.WordSection1:last-child { page-break-after:auto; }
v\\:* { behavior:url(#default#VML); display:inline-block; }
.word-shape-box { ${family}; ${size}; color:#111827; }
.word-person-card { ${family}; ${size}; line-height:${LINE_HEIGHT.card}; overflow:hidden; }
.word-person-card .word-card-line { margin:0; padding:0; ${size}; line-height:${LINE_HEIGHT.card}; overflow:hidden; }
.word-person-card .word-card-line-stacked { margin-bottom:0; }
.word-person-card .word-card-stacked-label { margin-bottom:0.75pt; }
.word-person-card .word-card-label { font-weight:400; font-size:inherit; }
.word-person-card .word-card-spacer, .word-person-card .word-card-value { font-size:inherit; }
.word-person-card .word-card-name-line { display:block; }
.word-annotation-title { ${family}; font-size:18pt; line-height:${LINE_HEIGHT.title}; }
.word-annotation-text { ${family}; font-size:12pt; line-height:${LINE_HEIGHT.text}; }
.word-annotation-stamp { display:inline-block; min-width:36pt; font-size:${STAMP_SIZE}pt; line-height:1; margin-right:6pt; font-weight:700; vertical-align:text-top; ${family}; }
.word-annotation-stamp-text { display:inline-block; white-space:normal; ${family}; }
.word-annotation-okugaki { ${family}; font-size:14pt; line-height:${LINE_HEIGHT.okugaki}; }
.word-annotation-sticky { ${family}; font-size:12pt; line-height:${LINE_HEIGHT.sticky}; }
.word-page-anchor { position:absolute; left:0; top:0; width:1pt; height:1pt; font-size:1pt; line-height:1; color:transparent; }`;
}
