import {
  VeskoraImageError,
  type VeskoraImagePrepareSource,
  type VeskoraPreparedImage
} from "@quarnix/contracts/product/imageMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { PER_PAGE_OPTIONS } from "@quarnix/shared/image-pages/pageGeometry"
import * as Effect from "effect/Effect"
import { randomUUID } from "node:crypto"
import { mkdirSync, readFileSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { setTimeout as rest } from "node:timers/promises"
import type { ComputerFeature } from "../computerFeature.ts"
import { freeFile } from "../files/freeFile.ts"
import { insideFolder } from "../files/insideFolder.ts"
import { mimeTypeOf } from "../files/mimeTypes.ts"
import { readSourceImage, type SourceImage } from "./sourceImage.ts"

const UNREADABLE = "images-unreadable"
const FEWER = "images-fewer"
const HALTED = "images-halted"

const LOOK_AGAIN_MS = 100
/** Larger images get no preview, because it is sent within the answer. */
const MOST_PREVIEW_BYTES = 2 * 1024 * 1024

const OUTPUT = "产出"

interface Prepared {
  readonly image: SourceImage
  /** The upload that is deleted together with the image. Null for a file of a case, which stays. */
  readonly attachmentId: string | null
}

const failure = (message: string) => new VeskoraImageError({ reason: "failed", message })

/** Photographs and screenshots, laid out as pages of one PDF file. */
export const images: ComputerFeature = {
  capabilities: { veskoraImageProcessing: { version: 2 } },
  start: ({ attachments, caseFolders, faults, orchestration, paceMs }) => {
    const prepared = new Map<string, Prepared>()
    let progress = { exporting: false, done: 0, total: 0 }

    const folderOf = (projectId: string) => {
      const folder = orchestration.projects.get(projectId)?.workspaceRoot
      if (folder === undefined) throw failure("找不到这个案件。")
      return folder
    }

    const placeOf = (source: VeskoraImagePrepareSource) => {
      if (source.kind === "upload") {
        return {
          file: attachments.fileOf(source.attachmentId),
          name: attachments.find(source.attachmentId).name
        }
      }
      const folder = folderOf(source.projectId)
      const file = caseFolders.file(folder, path.relative(folder, path.resolve(folder, source.path)))
      return { file, name: path.basename(file) }
    }

    const prepare = (source: VeskoraImagePrepareSource): VeskoraPreparedImage => {
      const refused = (error: string) => ({
        sourceId: "",
        name: "",
        kind: "image",
        width: 0,
        height: 0,
        bands: [],
        previewDataUrl: null,
        warnings: [],
        error
      })
      if (faults.isOn(UNREADABLE)) return refused("这张图片打不开")
      try {
        const { file, name } = placeOf(source)
        const image = readSourceImage(file)
        if (image === null) return refused("这种图片放不进 PDF，请换成 JPG 或 PNG")
        const sourceId = randomUUID()
        const attachmentId = source.kind === "upload" ? source.attachmentId : null
        prepared.set(sourceId, { image, attachmentId })
        const bytes = attachmentId === null ? readFileSync(file) : null
        const preview =
          bytes === null || bytes.length > MOST_PREVIEW_BYTES
            ? null
            : `data:${mimeTypeOf(file)};base64,${bytes.toString("base64")}`
        return {
          sourceId,
          name,
          kind: image.isLong ? "long" : "image",
          width: image.width,
          height: image.height,
          bands: image.bands,
          previewDataUrl: preview,
          warnings: [],
          error: null
        }
      } catch (error) {
        return refused(error instanceof Error && error.message !== "" ? error.message : "这张图片打不开")
      }
    }

    const release = (sourceIds: ReadonlyArray<string>) => {
      for (const id of sourceIds) {
        const attachmentId = prepared.get(id)?.attachmentId
        if (attachmentId) attachments.delete(attachmentId)
        prepared.delete(id)
      }
      return { ok: true }
    }

    return {
      switches: {
        [UNREADABLE]: "图片都打不开",
        [FEWER]: "少说一张图片的结果",
        [HALTED]: "做 PDF 停在半路"
      },
      methods: [
        {
          capability: "veskoraImageProcessing",
          reads: { [WS_METHODS.veskoraImagesProgress]: () => Effect.sync(() => progress) },
          changes: {
            [WS_METHODS.veskoraImagesPrepare]: ({ sources }) =>
              Effect.sync(() => ({
                items: (faults.isOn(FEWER) ? sources.slice(0, -1) : sources).map(prepare)
              })),
            [WS_METHODS.veskoraImagesRelease]: ({ sourceIds }) =>
              Effect.sync(() => release(sourceIds ?? [...prepared.keys()])),
            [WS_METHODS.veskoraImagesExport]: ({ filename, items, layout, projectId }) =>
              Effect.tryPromise({
                try: async () => {
                  const perPage = PER_PAGE_OPTIONS.find((count) => count === layout.perPage)
                  if (perPage === undefined || items.length === 0) throw failure("没有可排版的图片。")
                  if (progress.exporting) throw failure("电脑正在做另一份 PDF，请稍后再试。")
                  const folder = insideFolder(folderOf(projectId), OUTPUT)
                  const chosen = items.map((item) => {
                    const image = prepared.get(item.sourceId)?.image
                    if (image === undefined) throw failure("图片已过期，请重新添加。")
                    return { sourceId: item.sourceId, image, cuts: item.kind === "long" ? item.cuts : null }
                  })
                  progress = { exporting: true, done: 0, total: 0 }
                  try {
                    const { imagesPdf } = await import("./imagesPdf.ts")
                    const { bytes, pageCount } = await imagesPdf(
                      chosen,
                      { ...layout, perPage },
                      async (done, total) => {
                        progress = { exporting: true, done, total }
                        await rest(paceMs)
                        while (faults.isOn(HALTED)) await rest(LOOK_AGAIN_MS)
                      }
                    )
                    mkdirSync(folder, { recursive: true })
                    const file = freeFile(folder, `${filename.replace(/\.pdf$/i, "") || "图片处理"}.pdf`)
                    writeFileSync(file, bytes)
                    const name = path.basename(file)
                    return {
                      artifactId: `${OUTPUT}/${name}`,
                      filename: name,
                      pageCount,
                      bytes: bytes.length,
                      warnings: [],
                      path: `${OUTPUT}/${name}`
                    }
                  } finally {
                    progress = { ...progress, exporting: false }
                  }
                },
                catch: (error) =>
                  error instanceof VeskoraImageError ? error : failure("PDF 没有生成，请重试。")
              })
          }
        }
      ]
    }
  }
}
