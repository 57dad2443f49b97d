import {
  beginText,
  endText,
  moveText,
  type PDFDocument,
  PDFHexString,
  type PDFPage,
  type PDFRef,
  PDFString,
  setFillingGrayscaleColor,
  setFontAndSize,
  setLineWidth,
  setTextRenderingMode,
  showText,
  TextRenderingMode
} from "pdf-lib"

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

/** In that font, Chinese characters are as wide as they are high, all others half of that. */
export const textWidth = (text: string, size: number): number =>
  [...text].reduce((sum, character) => sum + (character.charCodeAt(0) < 0x100 ? 0.5 : 1), 0) * size

/** Where a line begins, from the lower left corner, and how it looks. Lengths are in points. */
interface LineOfText {
  readonly x: number
  readonly y: number
  readonly size: number
  /** From 0, which is black, to 1. */
  readonly grey?: number
  readonly isBold?: boolean
}

/** Writes lines of Chinese on the pages of a document. */
export const textWriter = (document: PDFDocument) => {
  const font = chineseFont(document)
  return (page: PDFPage) => {
    const name = page.node.newFontDictionary("Song", font)
    return (text: string, { grey = 0, isBold = false, size, x, y }: LineOfText) =>
      page.pushOperators(
        beginText(),
        setFillingGrayscaleColor(grey),
        // The font has one weight. With their outlines, letters are heavier.
        setTextRenderingMode(isBold ? TextRenderingMode.FillAndOutline : TextRenderingMode.Fill),
        setLineWidth(size / 40),
        setFontAndSize(name, size),
        moveText(x, y),
        showText(PDFHexString.of(Buffer.from(text, "utf16le").swap16().toString("hex"))),
        endText()
      )
  }
}
