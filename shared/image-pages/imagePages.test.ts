import { expect, it } from "vitest"
import { frameCellLayout } from "./frameCell.ts"
import { layoutPages, pageItems } from "./layoutPages.ts"
import { maxSegmentHeight, paginateByBands } from "./longImages.ts"
import { cellRect, IMAGE_LAYOUT_MM, pageGeometry } from "./pageGeometry.ts"

const band = (top: number, bottom: number) => ({ top, bottom })

it.each([
  ["fits", 272, [], []],
  ["is one row too long", 273, [], [171]],
  ["would leave a scrap", 560, [], [272, 450]],
  ["is cut where nothing is said", 700, [], [272, 544]],
  ["is cut between messages", 700, [band(200, 220), band(250, 260), band(500, 540)], [255, 520]],
  ["has bands that are none", 700, [band(260, 250), band(Number.NaN, 260)], [272, 544]],
  ["has no height", 0.5, [], []]
])("an image that %s", (_, height, bands, cuts) => {
  expect(paginateByBands(height, 272, bands)).toEqual(cuts)
})

it.each([
  [190, 1, 272],
  [184, 2, 544],
  // Dividing before multiplying would give 475.
  [161, 2, 476]
] as const)("a piece of an image %i wide, %i on a page, fills its cell", (width, perPage, rows) => {
  expect(maxSegmentHeight(width, perPage, false)).toBe(rows)
})

it("puts cells side by side, and refuses those that the page has not", () => {
  const page = pageGeometry({ orientation: "portrait", cls: "portrait", perPage: 2, hasHeader: true })
  expect(cellRect(page, 1)).toEqual({ x: 108, y: 15, width: 92, height: 267 })
  for (const index of [-1, 1.5, 2]) expect(() => cellRect(page, index)).toThrow("格子序号无效。")
})

it.each([
  ["as wide as its cell", 920, 460, [0, 92, 46]],
  ["as high as the caption leaves it", 100, 200, [21, 50, 100]],
  ["none in a cell that is all caption", 100, 200, [46, 0, 0], 4]
])(
  "an image with a caption: %s",
  (_, width, height, [imageX, imageWidth, imageHeight], cellHeight = 104.6) => {
    const labelHeight = IMAGE_LAYOUT_MM.frameLabel
    expect(frameCellLayout({ width: 92, height: cellHeight }, { width, height }, labelHeight)).toEqual({
      imageX,
      imageWidth,
      imageHeight,
      labelTop: imageHeight,
      labelHeight
    })
  }
)

const image = (sourceId: string, width: number, height: number, cuts: Array<number> | null = null) =>
  pageItems({ sourceId, width, height, cuts })

it("begins a page where images lie after standing ones, and for each long image", () => {
  const items = [
    ...image("a", 3, 4),
    ...image("b", 4, 4),
    ...image("c", 4, 3),
    ...image("d", 1, 9, [4]),
    ...image("e", 1, 9, []),
    ...image("f", 3, 4)
  ]
  const pages = layoutPages(items, { perPage: 4, landscapePhotos: true })
  expect(pages.map((page) => page.items.map(({ id }) => id))).toEqual([
    ["a", "b"],
    ["c"],
    ["d-1", "d-2"],
    ["e-1"],
    ["f"]
  ])
  expect(pages[2]!.items).toMatchObject([
    { top: 0, height: 4 },
    { top: 4, height: 5 }
  ])
  const five = [..."abcde"].flatMap((id) => image(id, 3, 4))
  const full = layoutPages(five, { perPage: 4, landscapePhotos: true })
  expect(full.map((page) => page.items.length)).toEqual([4, 1])
  const papers = layoutPages(items.slice(1, 3), { perPage: 1, landscapePhotos: true })
  expect(papers.map(({ orientation }) => orientation)).toEqual(["portrait", "landscape"])
})
