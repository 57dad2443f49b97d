import { DOCUMENT_MIME_TYPES, type DocumentRequest } from "@quarnix/contracts/ai/aiService"
import { VeskoraCaseFileError } from "@quarnix/contracts/product/caseFiles"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import { createHash } from "node:crypto"
import type { ComputerFeature } from "../computerFeature.ts"
import { CHUNK_BYTES } from "../files/fileChunk.ts"
import { makeDocument } from "./makeDocument.ts"

/** Clients ask for one document many times. */
const REMEMBERED = 4

/** Makes documents of texts. */
export const exports: ComputerFeature = {
  capabilities: {
    veskoraDocumentExport: { version: 1, formats: Object.keys(DOCUMENT_MIME_TYPES) },
    veskoraMessageExport: { version: 1, formats: Object.keys(DOCUMENT_MIME_TYPES) }
  },
  start: () => {
    const documents = new Map<string, Promise<Buffer>>()
    const documentOf = (version: string, wish: DocumentRequest) => {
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
                    mimeType: DOCUMENT_MIME_TYPES[wish.format]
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
