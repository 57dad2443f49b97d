import { pageGeometry, type PerPage } from "./pageGeometry.ts"

// Long screenshots are cut into pieces that fill a cell each, where they can be between two messages. All in rows of pixels.

/** A gap between two messages, from row `top` to row `bottom`. */
export interface ImageBand {
  readonly top: number
  readonly bottom: number
}

/** How many rows of an image fill a cell at full width. Multiplies first: dividing first can lose a row to rounding. */
export const maxSegmentHeight = (imageWidth: number, perPage: PerPage, hasHeader: boolean): number => {
  const { cellH, cellW } = pageGeometry({ orientation: "portrait", cls: "portrait", perPage, hasHeader })
  return Math.floor((imageWidth * cellH) / cellW)
}

const EARLIEST_CUT = 0.6
const SHORTEST_REST = 0.25

/** The last place between two messages that lies from row `low` to row `high`. */
const latestBandCenter = (bands: ReadonlyArray<ImageBand>, low: number, high: number): number | undefined => {
  const centers = bands
    .filter(({ bottom, top }) => Number.isFinite(top) && Number.isFinite(bottom) && bottom > top)
    .map(({ bottom, top }) => Math.round((top + bottom) / 2))
    .filter((center) => low <= center && center <= high)
  return centers.length === 0 ? undefined : Math.max(...centers)
}

/** The rows at which the image is cut, because a page ends there. */
export const paginateByBands = (
  height: number,
  most: number,
  bands: ReadonlyArray<ImageBand>
): ReadonlyArray<number> => {
  if (!Number.isInteger(height) || !Number.isInteger(most) || height < 1 || most < 1) return []
  const cuts: Array<number> = []
  for (let start = 0; height - start > most;) {
    const low = start + Math.floor(most * EARLIEST_CUT)
    let cut = latestBandCenter(bands, low, Math.min(start + most, height - 1)) ?? start + most
    if (height - cut < most * SHORTEST_REST) {
      const from = start + most * 0.5
      const to = height - most * SHORTEST_REST
      cut = latestBandCenter(bands, from, to) ?? Math.round((from + to) / 2)
    }
    if (cut <= start || cut >= height) break
    cuts.push(cut)
    start = cut
  }
  return cuts
}

export const isSafeCut = (bands: ReadonlyArray<ImageBand>, row: number): boolean =>
  bands.some(({ bottom, top }) => top <= row && row <= bottom)
