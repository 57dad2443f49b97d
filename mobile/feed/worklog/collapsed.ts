/** A text on one line. */
export const collapsed = (text: string): string => text.replace(/\s+/g, " ").trim()
