import type * as Native from "./pdfReading"

/** The browser shows it at its address, and would hardly let this page fetch it from another site. */
export const isPdfBroughtFirst: typeof Native.isPdfBroughtFirst = false
