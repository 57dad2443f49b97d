/** The width of a single column, so that its lines of text are easy to read. */
export const SINGLE_COLUMN_MAX_WIDTH = 560
