/** In pixels. Small print on a photographed page can still be read, and the picture fits into a small phone's memory. */
export const LONGEST_SIDE = 4096
