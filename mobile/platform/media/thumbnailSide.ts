/** The longest side of a thumbnail, in pixels. No tile shows more. */
export const THUMBNAIL_SIDE = 480
