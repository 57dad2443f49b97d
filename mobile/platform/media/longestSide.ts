/**
 * The longest side of a photograph, in pixels. Small print on a photographed page can still be read, and the picture fits into a
 * small phone's memory.
 */
export const LONGEST_SIDE = 4096
