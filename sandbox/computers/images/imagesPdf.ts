import { layoutPages, pageItems } from "@quarnix/shared/image-pages/layoutPages"
import { cellRect, fitted, pageGeometry, type PerPage } from "@quarnix/shared/image-pages/pageGeometry"
import { readFile } from "node:fs/promises"
import {
  clip,
  drawObject,
  endPath,
  PDFDocument,
  type PDFImage,
  popGraphicsState,
  pushGraphicsState,
  rectangle
} from "pdf-lib"
import { textWidth, textWriter } from "../exports/pdfText.ts"
import type { SourceImage } from "./sourceImage.ts"
import { turned } from "./turned.ts"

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

/** A line at the head or the foot of a page. */
interface Mark {
  readonly place?: "centre" | "right"
  readonly sizeMm: number
  readonly bottomMm: number
  /** 0 is black. */
  readonly grey: number
}

/** `onPage` is told how many pages are done, and waited for. */
export const imagesPdf = async (
  images: ReadonlyArray<PdfImage>,
  { header, landscapePhotos, pageNumbers, perPage }: PdfLayout,
  onPage: (done: number, total: number) => Promise<void>
): Promise<{ readonly bytes: Uint8Array; readonly pageCount: number }> => {
  const document = await PDFDocument.create()
  const writeOn = textWriter(document)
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
    const write = writeOn(page)
    const mark = (text: string, { bottomMm, grey, place = "centre", sizeMm }: Mark) => {
      const size = sizeMm * POINTS_PER_MM
      const free = page.getWidth() - textWidth(text, size)
      const x = place === "centre" ? free / 2 : free - 10 * POINTS_PER_MM
      write(text, { x, y: bottomMm * POINTS_PER_MM, size, grey })
    }
    if (header !== "") mark(header, { sizeMm: 3.4, bottomMm: geometry.height - 13.4, grey: 0.35 })
    if (pageNumbers) mark(`第 ${index + 1} 页`, { sizeMm: 3, bottomMm: 5.6, grey: 0.45 })
    mark("梧岚", { place: "right", sizeMm: 2.6, bottomMm: 5.6, grey: 0.7 })
    await onPage(index + 1, pages.length)
  }
  return { bytes: await document.save(), pageCount: pages.length }
}
