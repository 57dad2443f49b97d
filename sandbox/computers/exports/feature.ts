import { VeskoraCaseFileError } from "@quarnix/contracts/product/caseFiles"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import { createHash } from "node:crypto"
import type { ComputerFeature } from "../computerFeature.ts"
import { CHUNK_BYTES } from "../files/fileChunk.ts"

interface Wish {
  readonly title: string
  readonly markdown: string
  readonly format: "docx" | "pdf"
}

const MIME_TYPES = {
  docx: "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
  pdf: "application/pdf"
}

/** What makes them is loaded when a document is first wanted: a sandbox starts in no time. */
const makeDocument = async ({ format, markdown, title }: Wish): Promise<Buffer> =>
  format === "docx"
    ? (await import("./wordDocument.ts")).wordDocument(title, markdown)
    : (await import("./pdfDocument.ts")).pdfDocument(markdown)

/** Clients ask for one document many times. */
const REMEMBERED = 4

/** Makes documents of texts. */
export const exports: ComputerFeature = {
  capabilities: {
    veskoraDocumentExport: { version: 1, formats: Object.keys(MIME_TYPES) },
    veskoraMessageExport: { version: 1, formats: Object.keys(MIME_TYPES) }
  },
  start: () => {
    const documents = new Map<string, Promise<Buffer>>()
    const documentOf = (version: string, wish: Wish) => {
      const made = documents.get(version) ?? makeDocument(wish)
      documents.set(version, made)
      if (documents.size > REMEMBERED) documents.delete(documents.keys().next().value!)
      return made
    }
    return {
      methods: [
        {
          capability: "veskoraDocumentExport",
          reads: {
            [WS_METHODS.veskoraDocumentsExportChunk]: ({ length, offset, ...wish }) =>
              Effect.tryPromise({
                try: async () => {
                  const version = createHash("sha256").update(JSON.stringify(wish)).digest("hex")
                  const bytes = await documentOf(version, wish)
                  const end = offset + Math.min(length, CHUNK_BYTES)
                  return {
                    data: bytes.subarray(offset, end).toString("base64url"),
                    totalBytes: bytes.length,
                    version,
                    name: `${wish.title}.${wish.format}`,
                    mimeType: MIME_TYPES[wish.format]
                  }
                },
                catch: () => new VeskoraCaseFileError({ reason: "failed", message: "文档没有生成，请重试。" })
              })
          }
        }
      ]
    }
  }
}
