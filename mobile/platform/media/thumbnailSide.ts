/** In pixels, at most. No tile shows more. */
export const THUMBNAIL_SIDE = 480
