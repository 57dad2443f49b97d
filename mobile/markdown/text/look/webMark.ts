/**
 * Stands before a link into the web on phones, where whatever is drawn within a text is also copied with it. So it is a
 * blank, for which a typeface of its own has a sign: scripts/drawWebMark.ts.
 */
export const WEB_MARK = "\u00a0"
export const WEB_MARK_FAMILY = "VeskoraWebMark"
