import type { DocumentRequest } from "@quarnix/contracts/ai/aiService"
import type { PictureFiles } from "./pictures.ts"

const NO_PICTURES: PictureFiles = new Map()

/** What makes them is loaded when a document is first wanted: a sandbox starts in no time. */
export const makeDocument = async (
  { format, markdown, title }: DocumentRequest,
  pictureFiles = NO_PICTURES
): Promise<Buffer> => {
  const [{ documentBlocks }, { readPictures }] = await Promise.all([
    import("./documentBlocks.ts"),
    import("./pictures.ts")
  ])
  const blocks = documentBlocks(markdown, readPictures(pictureFiles))
  return format === "docx"
    ? (await import("./wordDocument.ts")).wordDocument(title, blocks)
    : (await import("./pdfDocument.ts")).pdfDocument(blocks)
}
