import type { DocumentRequest } from "@quarnix/contracts/ai/aiService"
import type { PictureFiles } from "./pictures.ts"

const NO_PICTURES: PictureFiles = new Map()

/** The libraries that make documents are loaded only when one is wanted, so that a sandbox starts quickly. */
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
