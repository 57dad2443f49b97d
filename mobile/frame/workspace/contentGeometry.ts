/** Whatever stands alone, as wide as a line of text is read with ease. */
export const SINGLE_COLUMN_MAX_WIDTH = 560
