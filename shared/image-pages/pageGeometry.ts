// Where images lie on paper, in millimetres. The phone's preview and the computer's PDF both go by this, so that a lawyer
// gets the pages that she saw.

export type Orientation = "portrait" | "landscape"

/** A4. */
export const IMAGE_PAGE_MM = {
  portrait: { width: 210, height: 297 },
  landscape: { width: 297, height: 210 }
} as const

export const IMAGE_LAYOUT_MM = {
  side: 10,
  top: 10,
  /** Height of the header below the top margin, on pages that have one. */
  header: 5,
  /** Height of the bottom margin, in which the page number stands. */
  bottom: 15,
  gap: 6,
  /** Height of the caption under an image. */
  frameLabel: 4.6
} as const

export const PER_PAGE_OPTIONS = [1, 2, 3, 4, 6, 8, 9] as const
/** The numbers of images on a page that are chosen most. */
export const PER_PAGE_PRESETS = [1, 2] as const
export type PerPage = (typeof PER_PAGE_OPTIONS)[number]

/** Columns and rows on a page, for upright and for wide images. */
const GRIDS: Readonly<Record<Orientation, Readonly<Record<PerPage, readonly [cols: number, rows: number]>>>> =
  {
    portrait: { 1: [1, 1], 2: [2, 1], 3: [3, 1], 4: [2, 2], 6: [3, 2], 8: [4, 2], 9: [3, 3] },
    landscape: { 1: [1, 1], 2: [1, 2], 3: [1, 3], 4: [2, 2], 6: [2, 3], 8: [2, 4], 9: [3, 3] }
  }

interface PageLook {
  /** Orientation of the paper. */
  readonly orientation: Orientation
  /** Orientation of the images on the page. */
  readonly cls: Orientation
  readonly perPage: PerPage
  readonly hasHeader: boolean
}

export const pageGeometry = ({ cls, hasHeader, orientation, perPage }: PageLook) => {
  const { bottom, gap, header, side, top } = IMAGE_LAYOUT_MM
  const { height, width } = IMAGE_PAGE_MM[orientation]
  const contentY = hasHeader ? top + header : top
  const contentW = width - 2 * side
  const contentH = height - contentY - bottom
  const [cols, rows] = GRIDS[cls][perPage]
  return {
    width,
    height,
    contentX: side,
    contentY,
    contentW,
    contentH,
    cols,
    rows,
    cellW: (contentW - (cols - 1) * gap) / cols,
    cellH: (contentH - (rows - 1) * gap) / rows
  }
}
type PageGeometry = ReturnType<typeof pageGeometry>

export interface Rect {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/** The place of a cell on the page. Cells are counted row by row, from 0. */
export const cellRect = (page: PageGeometry, index: number): Rect => {
  const { cellH, cellW, cols, contentX, contentY, rows } = page
  if (!Number.isInteger(index) || index < 0 || index >= cols * rows) throw new RangeError("格子序号无效。")
  return {
    x: contentX + (index % cols) * (cellW + IMAGE_LAYOUT_MM.gap),
    y: contentY + Math.floor(index / cols) * (cellH + IMAGE_LAYOUT_MM.gap),
    width: cellW,
    height: cellH
  }
}

/** The place of an image that is as large as the cell allows, and in the middle of it. */
export const fitted = (cell: Rect, width: number, height: number): Rect & { readonly scale: number } => {
  const scale = Math.min(cell.width / width, cell.height / height)
  return {
    scale,
    x: cell.x + (cell.width - width * scale) / 2,
    y: cell.y + (cell.height - height * scale) / 2,
    width: width * scale,
    height: height * scale
  }
}
