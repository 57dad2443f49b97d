import { expect, it } from "vitest"
import {
  buildExportItems,
  buildPreviewPages,
  DEFAULT_SETTINGS,
  defaultPdfFilename,
  type ImageMaterial,
  isImageFileName,
  moveMaterial,
  nextStepBlocker
} from "./imageMaterials"

const material = (localId: string, more: Partial<ImageMaterial> = {}): ImageMaterial => ({
  localId,
  name: `${localId}.png`,
  status: "ready",
  progress: 1,
  ...more
})

const long = (bands: ReadonlyArray<{ top: number; bottom: number }>) =>
  material("long", {
    prepared: { sourceId: "s", kind: "long", width: 190, height: 700, bands, previewDataUrl: null }
  })

it("shows the pieces that the computer is told to cut, and where a cut goes through a message", () => {
  const settings = { ...DEFAULT_SETTINGS, perPage: 1 } as const
  const materials = [material("failed", { status: "failed" }), long([{ top: 250, bottom: 260 }])]
  const pieces = buildPreviewPages(materials, settings).flatMap(({ items }) => items)
  expect(buildExportItems(materials, settings)).toEqual([{ sourceId: "s", kind: "long", cuts: [255, 527] }])
  expect(pieces.map(({ height, top, unsafe }) => [top, height, unsafe])).toEqual([
    [0, 255, false],
    [255, 272, true],
    [527, 173, false]
  ])
})

it.each([
  ["证据 3：微信记录", "a.jpg", "证据3-微信记录.pdf"],
  ["  ", "借条.扫描.jpg", "借条.扫描.pdf"],
  ["", "照片", "照片.pdf"],
  ["", "借条 2024.12.25", "借条 2024.12.25.pdf"],
  ["微信记录 2024/11/1", "a.jpg", "微信记录 2024-11-1.pdf"],
  ["合同1/2（正/反面）", "a.jpg", "合同1-2（正反面）.pdf"],
  ["<?>", "a.jpg", "图片处理.pdf"],
  ["𠮷".repeat(81), "a.jpg", `${"𠮷".repeat(80)}.pdf`]
])("a PDF under %j is named", (header, fallback, name) => {
  expect(defaultPdfFilename(header, fallback)).toBe(name)
})

it.each([
  ["a", "forward", "abc"],
  ["a", "backward", "bac"],
  ["c", "backward", "abc"],
  ["c", "first", "cab"],
  ["a", "last", "bca"],
  ["gone", "first", "abc"]
] as const)("moves %s %s", (localId, move, order) => {
  const moved = moveMaterial(
    ["a", "b", "c"].map((each) => material(each)),
    localId,
    move
  )
  expect(moved.map((each) => each.localId).join("")).toBe(order)
})

it.each([
  ["nothing is there", [], true, "先添加图片"],
  [
    "one is on its way",
    [long([]), material("a", { status: "analyzing" })],
    true,
    "还有图片在上传或分析，请稍等"
  ],
  ["none came through", [material("a", { status: "failed" })], true, "图片都没能处理，点一下图片重试"],
  ["no case is chosen", [long([])], false, "先选一个存放的案件"],
  ["all is well", [long([])], true, null]
])("what holds a batch up when %s", (_, materials, isCaseChosen, blocker) => {
  expect(nextStepBlocker(materials, isCaseChosen, true)).toBe(blocker)
})

it("knows images by their endings", () => {
  expect(["a.HEIC", "a.b.webp", "png", "a.", "a.pdf"].map(isImageFileName)).toEqual([
    true,
    true,
    false,
    false,
    false
  ])
})
