export interface Size {
  readonly width: number
  readonly height: number
}

export const MARKDOWN_IMAGE_MAX_WIDTH = 480
const MARKDOWN_IMAGE_MAX_HEIGHT = 480

/** Pictures are only ever made smaller. Null as long as something is not known. */
export const resolveMarkdownImageDisplaySize = (
  { height, width }: Size,
  availableWidth: number
): Size | null => {
  if (![width, height, availableWidth].every((length) => Number.isFinite(length) && length > 0)) return null
  const scale = Math.min(
    1,
    availableWidth / width,
    MARKDOWN_IMAGE_MAX_WIDTH / width,
    MARKDOWN_IMAGE_MAX_HEIGHT / height
  )
  return { width: width * scale, height: height * scale }
}

/** Whether a picture is higher than any screen, such as several screenshots in one. It is then read from its beginning. */
export const isLongPicture = ({ height, width }: Size): boolean => height > 3 * width

/** The shape of a tile, its width to its height. */
export const TILE_RATIO = 1.3
