import { decodePDFRawStream, PDFArray, PDFDocument, PDFRawStream } from "pdf-lib"

const NUMBER = "(-?[\\d.]+)"
const CLIPPED = new RegExp(`${NUMBER} ${NUMBER} ${NUMBER} ${NUMBER} re\\s+W`, "g")

/** How large the pages of a file are, and where images lie on them: in parts of the page's width, from its top. */
export const placesInPdf = async (bytes: Uint8Array) => {
  const document = await PDFDocument.load(bytes)
  return document.getPages().map((page) => {
    const { height, width } = page.getSize()
    const contents = page.node.Contents()
    const streams = contents instanceof PDFArray ? contents.asArray() : [contents]
    const text = streams
      .map((each) => document.context.lookup(each))
      .filter((stream) => stream instanceof PDFRawStream)
      .map((stream) => Buffer.from(decodePDFRawStream(stream).decode()).toString("latin1"))
      .join("\n")
    const images = [...text.matchAll(CLIPPED)].map((found) => {
      const [x = 0, y = 0, w = 0, h = 0] = found.slice(1).map(Number)
      return [x, height - y - h, w, h].map((length) => length / width)
    })
    return { ratio: height / width, images }
  })
}
