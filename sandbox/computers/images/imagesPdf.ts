import { layoutPages, pageItems } from "@quarnix/shared/image-pages/layoutPages"
import {
  cellRect,
  fitted,
  pageGeometry,
  type PerPage,
  type Rect
} from "@quarnix/shared/image-pages/pageGeometry"
import { readFile } from "node:fs/promises"
import {
  beginText,
  clip,
  concatTransformationMatrix,
  drawObject,
  endPath,
  endText,
  moveText,
  PDFDocument,
  PDFHexString,
  type PDFImage,
  type PDFPage,
  type PDFRef,
  PDFString,
  popGraphicsState,
  pushGraphicsState,
  rectangle,
  setFillingGrayscaleColor,
  setFontAndSize,
  showText
} from "pdf-lib"
import type { SourceImage, Turn } from "./sourceImage.ts"

const POINTS_PER_MM = 72 / 25.4

interface PdfLayout {
  readonly perPage: PerPage
  readonly landscapePhotos: boolean
  readonly pageNumbers: boolean
  readonly header: string
}

interface PdfImage {
  readonly sourceId: string
  readonly image: SourceImage
  readonly cuts: ReadonlyArray<number> | null
}

/** Every reader of PDF files has one for Chinese, so that the file needs none of its own. */
const chineseFont = ({ context }: PDFDocument): PDFRef => {
  const descriptor = context.register(
    context.obj({
      Type: "FontDescriptor",
      FontName: "STSong-Light",
      Flags: 6,
      FontBBox: [-25, -254, 1000, 880],
      ItalicAngle: 0,
      Ascent: 880,
      Descent: -120,
      CapHeight: 880,
      StemV: 93
    })
  )
  const letters = context.register(
    context.obj({
      Type: "Font",
      Subtype: "CIDFontType0",
      BaseFont: "STSong-Light",
      CIDSystemInfo: { Registry: PDFString.of("Adobe"), Ordering: PDFString.of("GB1"), Supplement: 4 },
      DW: 1000,
      W: [1, 95, 500, 814, 939, 500],
      FontDescriptor: descriptor
    })
  )
  return context.register(
    context.obj({
      Type: "Font",
      Subtype: "Type0",
      BaseFont: "STSong-Light-UniGB-UTF16-H",
      Encoding: "UniGB-UTF16-H",
      DescendantFonts: [letters]
    })
  )
}

/** Chinese characters are as wide as they are high, all others half of that. */
const widthOf = (text: string, size: number) =>
  [...text].reduce((sum, character) => sum + (character.charCodeAt(0) < 0x100 ? 0.5 : 1), 0) * size

/** Lays the unit square, in which every image is drawn, over a box in points. */
const turned = (turn: Turn, { height: h, width: w, x, y }: Rect) => {
  const matrices = {
    1: [w, 0, 0, h, x, y],
    2: [-w, 0, 0, h, x + w, y],
    3: [-w, 0, 0, -h, x + w, y + h],
    4: [w, 0, 0, -h, x, y + h],
    5: [0, -h, -w, 0, x + w, y + h],
    6: [0, -h, w, 0, x, y + h],
    7: [0, h, w, 0, x, y],
    8: [0, h, -w, 0, x + w, y]
  } as const
  const [a, b, c, d, e, f] = matrices[turn]
  return concatTransformationMatrix(a, b, c, d, e, f)
}

/** `onPage` is told how many pages are done, and waited for. */
export const imagesPdf = async (
  images: ReadonlyArray<PdfImage>,
  { header, landscapePhotos, pageNumbers, perPage }: PdfLayout,
  onPage: (done: number, total: number) => Promise<void>
): Promise<{ readonly bytes: Uint8Array; readonly pageCount: number }> => {
  const document = await PDFDocument.create()
  const font = chineseFont(document)
  const items = images.flatMap(({ cuts, image, sourceId }) =>
    pageItems({ sourceId, width: image.width, height: image.height, cuts }).map((item) => ({
      ...item,
      image
    }))
  )
  const embedded = new Map<SourceImage, PDFImage>()
  const embed = async (image: SourceImage) => {
    const bytes = await readFile(image.file)
    const made = await (image.format === "png" ? document.embedPng(bytes) : document.embedJpg(bytes))
    embedded.set(image, made)
    return made
  }
  const pages = layoutPages(items, { perPage, landscapePhotos })
  await onPage(0, pages.length)
  for (const [index, { cls, items: onIt, orientation }] of pages.entries()) {
    const geometry = pageGeometry({ orientation, cls, perPage, hasHeader: header !== "" })
    const page = document.addPage([geometry.width * POINTS_PER_MM, geometry.height * POINTS_PER_MM])
    for (const [place, { height, image, top }] of onIt.entries()) {
      const box = fitted(cellRect(geometry, place), image.width, height)
      const bottomOf = (lowest: number) => (geometry.height - lowest) * POINTS_PER_MM
      const x = box.x * POINTS_PER_MM
      const width = box.width * POINTS_PER_MM
      const whole = {
        x,
        y: bottomOf(box.y + (image.height - top) * box.scale),
        width,
        height: image.height * box.scale * POINTS_PER_MM
      }
      const name = page.node.newXObject("Image", (embedded.get(image) ?? (await embed(image))).ref)
      page.pushOperators(
        pushGraphicsState(),
        rectangle(x, bottomOf(box.y + box.height), width, box.height * POINTS_PER_MM),
        clip(),
        endPath(),
        turned(image.turn, whole),
        drawObject(name),
        popGraphicsState()
      )
    }
    const write = writer(page, font)
    const middle = (geometry.width / 2) * POINTS_PER_MM
    if (header !== "") write(header, 3.4, 0.35, geometry.height - 13.4, (width) => middle - width / 2)
    if (pageNumbers) write(`第 ${index + 1} 页`, 3, 0.45, 5.6, (width) => middle - width / 2)
    write("梧岚", 2.6, 0.7, 5.6, (width) => (geometry.width - 10) * POINTS_PER_MM - width)
    await onPage(index + 1, pages.length)
  }
  return { bytes: await document.save(), pageCount: pages.length }
}

const writer = (page: PDFPage, font: PDFRef) => {
  const name = page.node.newFontDictionary("Song", font)
  return (text: string, sizeMm: number, grey: number, bottomMm: number, left: (width: number) => number) => {
    const size = sizeMm * POINTS_PER_MM
    const code = Buffer.from(text, "utf16le").swap16().toString("hex")
    page.pushOperators(
      beginText(),
      setFillingGrayscaleColor(grey),
      setFontAndSize(name, size),
      moveText(left(widthOf(text, size)), bottomMm * POINTS_PER_MM),
      showText(PDFHexString.of(code)),
      endText()
    )
  }
}
