import type { DocumentRequest } from "@quarnix/contracts/ai/aiService"

/** What makes them is loaded when a document is first wanted: a sandbox starts in no time. */
export const makeDocument = async ({ format, markdown, title }: DocumentRequest): Promise<Buffer> =>
  format === "docx"
    ? (await import("./wordDocument.ts")).wordDocument(title, markdown)
    : (await import("./pdfDocument.ts")).pdfDocument(markdown)
