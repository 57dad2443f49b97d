import { drawObject, grayscale, PDFDocument, popGraphicsState, pushGraphicsState } from "pdf-lib"
import { turned } from "../images/turned.ts"
import type { DocumentBlock, Words } from "./documentBlocks.ts"
import { textWidth, textWriter } from "./pdfText.ts"
import type { Picture } from "./pictures.ts"

// A4 in points.
const PAGE = { width: 595, height: 842, margin: 64 }
const TOP = PAGE.height - PAGE.margin

const BODY_SIZE = 12
const HEADING_SIZES = [20, 16, 14, 13, 12, 12]
const LINE_HEIGHT = 1.6
const GAP = 6
const INDENT = 24
const BLACK = grayscale(0)
const PADDING = 4
/** A point of a screen is three quarters of a point on paper. */
const POINTS_OF_SCREEN = 0.75

/** Replaces signs that the font lacks. A character beyond U+FFFF, such as an emoji, would garble all that follows it. */
const inFont = (text: string) =>
  text
    .replace(/\u200b|\ufe0e|\ufe0f/g, "")
    .replace(/☑/g, "√")
    .replace(/☐|[\u{10000}-\u{10ffff}]/gu, "□")

type Line = ReadonlyArray<Words>

const linesOf = (words: ReadonlyArray<Words>, size: number, room: number): ReadonlyArray<Line> => {
  const lines: Array<Array<Words>> = [[]]
  let used = 0
  for (const { text, ...look } of words) {
    let part = ""
    const end = () => {
      if (part !== "") lines.at(-1)!.push({ ...look, text: part })
      part = ""
    }
    for (const letter of inFont(text)) {
      const width = textWidth(letter, size)
      if (letter === "\n" || used + width > room) {
        end()
        lines.push([])
        used = 0
      }
      if (letter === "\n") continue
      part += letter
      used += width
    }
    end()
  }
  return lines
}

/** The markdown as a document to read and to print. */
export const pdfDocument = async (blocks: ReadonlyArray<DocumentBlock>): Promise<Buffer> => {
  const document = await PDFDocument.create()
  const writeOn = textWriter(document)
  const embedded = new Map<Picture, Awaited<ReturnType<typeof document.embedPng>>>()
  const newPage = () => document.addPage([PAGE.width, PAGE.height])
  let page = newPage()
  let write = writeOn(page)
  let y = TOP
  /** Goes on at the top of another page where there is no room for so much. */
  const need = (height: number) => {
    if (y - height >= PAGE.margin) return
    page = newPage()
    write = writeOn(page)
    y = TOP
  }
  const writeLine = (line: Line, x: number, bottom: number, size: number) => {
    let at = x
    for (const { isBold = false, isStruck = false, text } of line) {
      const width = textWidth(text, size)
      write(text, { x: at, y: bottom, size, isBold })
      const middle = bottom + size * 0.35
      if (isStruck) page.drawLine({ start: { x: at, y: middle }, end: { x: at + width, y: middle } })
      at += width
    }
  }
  const writeTable = (rows: Extract<DocumentBlock, { kind: "table" }>["rows"], left: number) => {
    const columns = Math.max(...rows.map((cells) => cells.length))
    const width = (PAGE.width - PAGE.margin - left) / columns
    for (const [row, cells] of rows.entries()) {
      const texts = cells.map((words) =>
        linesOf(
          row === 0 ? words.map((each) => ({ ...each, isBold: true })) : words,
          BODY_SIZE,
          width - 2 * PADDING
        )
      )
      const height = Math.max(...texts.map((lines) => lines.length)) * BODY_SIZE * LINE_HEIGHT + PADDING
      need(height)
      for (const [column, lines] of texts.entries()) {
        const x = left + column * width
        page.drawRectangle({ x, y: y - height, width, height, borderWidth: 0.5, borderColor: BLACK })
        for (const [index, line] of lines.entries())
          writeLine(line, x + PADDING, y - (index + 1) * BODY_SIZE * LINE_HEIGHT + PADDING, BODY_SIZE)
      }
      y -= height
    }
  }
  const drawPicture = async (picture: Picture, left: number) => {
    const scale = Math.min(
      POINTS_OF_SCREEN,
      (PAGE.width - PAGE.margin - left) / picture.width,
      (TOP - PAGE.margin) / picture.height
    )
    const box = { width: picture.width * scale, height: picture.height * scale }
    need(box.height)
    const { bytes, format, turn } = picture
    const image =
      embedded.get(picture) ??
      (await (format === "png" ? document.embedPng(bytes) : document.embedJpg(bytes)))
    embedded.set(picture, image)
    y -= box.height
    page.pushOperators(
      pushGraphicsState(),
      turned(turn, { ...box, x: left, y }),
      drawObject(page.node.newXObject("Image", image.ref)),
      popGraphicsState()
    )
  }
  for (const block of blocks) {
    const { depth, isQuoted, marker } = block
    const left = PAGE.margin + INDENT * (depth + (isQuoted ? 1 : 0))
    if (marker !== undefined) {
      need(BODY_SIZE * LINE_HEIGHT)
      write(inFont(marker), { x: left - INDENT, y: y - BODY_SIZE * LINE_HEIGHT, size: BODY_SIZE })
    }
    switch (block.kind) {
      case "rule":
        need(GAP)
        page.drawLine({ start: { x: left, y }, end: { x: PAGE.width - PAGE.margin, y }, thickness: 0.5 })
        break
      case "table":
        writeTable(block.rows, left)
        break
      case "picture":
        await drawPicture(block.picture, left)
        break
      default: {
        const isHeading = block.kind === "heading"
        const size = isHeading ? HEADING_SIZES[block.level - 1]! : BODY_SIZE
        const words = isHeading ? block.words.map((each) => ({ ...each, isBold: true })) : block.words
        for (const line of linesOf(words, size, PAGE.width - PAGE.margin - left)) {
          need(size * LINE_HEIGHT)
          y -= size * LINE_HEIGHT
          writeLine(line, left, y, size)
        }
      }
    }
    y -= GAP
  }
  return Buffer.from(await document.save())
}
