import { DOCUMENT_MIME_TYPES, type DocumentRequest } from "@quarnix/contracts/ai/aiService"
import { VeskoraCaseFileError } from "@quarnix/contracts/product/caseFiles"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import { createHash } from "node:crypto"
import * as path from "node:path"
import type { Computer } from "../computer.ts"
import type { ComputerFeature } from "../computerFeature.ts"
import { NotAFile } from "../files/caseFolders.ts"
import { CHUNK_BYTES } from "../files/fileChunk.ts"
import { makeDocument } from "./makeDocument.ts"
import { type PictureFiles, pictureFilesIn, stateOfFiles } from "./pictures.ts"

/** How many finished documents are kept: a client fetches each of them in many pieces. */
const REMEMBERED = 4

/**
 * The request does not say to which case a text belongs. So the path of a picture has to be a full one, and to lead to a
 * file within a case.
 */
const fileInAnyCase = ({ caseFolders, orchestration, speech }: Computer, said: string): string => {
  const { path: file } = speech.heard({ path: said })
  const folders = Array.from(orchestration.projects.values(), ({ workspaceRoot }) => workspaceRoot)
  const folder = folders.find((each) => file.startsWith(each + path.sep))
  if (folder === undefined) throw new NotAFile("这个路径不在案件文件夹里。")
  return caseFolders.file(folder, file)
}

/** Makes documents of texts. */
export const exports: ComputerFeature = {
  capabilities: {
    veskoraDocumentExport: { version: 1, formats: Object.keys(DOCUMENT_MIME_TYPES) },
    veskoraMessageExport: { version: 1, formats: Object.keys(DOCUMENT_MIME_TYPES) }
  },
  start: (computer) => {
    const documents = new Map<string, Promise<Buffer>>()
    const documentOf = (version: string, wish: DocumentRequest, pictures: PictureFiles) => {
      const made = documents.get(version) ?? makeDocument(wish, pictures)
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
                  const pictures = pictureFilesIn(wish.markdown, (each) => fileInAnyCase(computer, each))
                  const version = createHash("sha256")
                    .update(JSON.stringify(wish) + stateOfFiles(pictures.values()))
                    .digest("hex")
                  const bytes = await documentOf(version, wish, pictures)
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
