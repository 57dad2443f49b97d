import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraImagePrepareSource, VeskoraPreparedImage } from "@quarnix/contracts/product/imageMethods"
import type { ImageMaterial } from "../imageMaterials"
import type { BatchStore } from "./batchStore"
import type { ComputerWork } from "./imageWork"

// The way of an image: it is uploaded, unless it lies in a case on the computer already. Then the computer prepares it for the
// PDF.

const PREPARED_AT_ONCE = 20

/** Where the computer finds the image. Null for a photograph that is only on the phone. */
const sourceOf = ({ caseRef, uploadedId }: ImageMaterial): VeskoraImagePrepareSource | null => {
  if (caseRef !== undefined) return { kind: "case_file", projectId: caseRef.projectId, path: caseRef.path }
  return uploadedId === undefined ? null : { kind: "upload", attachmentId: uploadedId }
}

/** A failed image on its next try. If it had reached the computer, it is not sent again. */
export const startedAgain = ({ error: _, ...material }: ImageMaterial): ImageMaterial => ({
  ...material,
  status: sourceOf(material) === null ? "uploading" : "analyzing",
  progress: 0
})

export const createImagesToComputer = (
  { ended, find, update }: Pick<BatchStore, "ended" | "find" | "update">,
  work: ComputerWork
) => {
  const uploads = new Map<string, AbortController>()

  const fail = (localId: string, error: string) =>
    update(localId, (material) => ({ ...material, status: "failed", error }))

  const upload = async (environmentId: EnvironmentId, { attachment, localId }: ImageMaterial) => {
    if (attachment === undefined) return
    const stop = new AbortController()
    uploads.set(localId, stop)
    try {
      const uploadedId = await work.upload(environmentId, attachment, stop.signal, (progress) => {
        if (!stop.signal.aborted) update(localId, (material) => ({ ...material, progress }))
      })
      if (stop.signal.aborted) work.forgetUpload(environmentId, uploadedId)
      else update(localId, (each) => ({ ...each, status: "analyzing", progress: 1, uploadedId }))
    } catch (error) {
      if (!stop.signal.aborted) fail(localId, work.errorText(error, "上传失败，点一下重新上传"))
    } finally {
      if (uploads.get(localId) === stop) uploads.delete(localId)
    }
  }

  const takeAnswer = (
    environmentId: EnvironmentId,
    localId: string,
    item: VeskoraPreparedImage | undefined
  ) => {
    const known = find(localId)
    if (known === undefined) {
      if (item?.sourceId) work.forgetPrepared(environmentId, [item.sourceId])
    } else if (item === undefined) fail(localId, "电脑没有返回这张图的结果")
    else if (item.error !== null) {
      // The upload may have arrived damaged, or be gone from the computer. The next try sends the image anew.
      if (known.uploadedId !== undefined) work.forgetUpload(environmentId, known.uploadedId)
      update(localId, ({ uploadedId: _, ...material }) => material)
      fail(localId, item.error)
    } else {
      const { bands, height, kind, name, previewDataUrl, sourceId, width } = item
      const prepared = { sourceId, width, height, bands, previewDataUrl } as const
      update(localId, (material) => ({
        ...material,
        status: "ready",
        name: name || material.name,
        prepared: { ...prepared, kind: kind === "long" ? "long" : "image" }
      }))
    }
  }

  const prepare = async (environmentId: EnvironmentId, localIds: ReadonlyArray<string>) => {
    const group = localIds.flatMap((localId) => {
      const material = find(localId)
      const source = material && sourceOf(material)
      return source ? [{ localId, source }] : []
    })
    if (group.length === 0) return
    try {
      const items = await work.prepare(
        environmentId,
        group.map(({ source }) => source),
        ended
      )
      if (ended.aborted) {
        const late = items.map(({ sourceId }) => sourceId).filter((sourceId) => sourceId !== "")
        if (late.length > 0) work.forgetPrepared(environmentId, late)
      } else
        for (const [index, { localId }] of group.entries()) takeAnswer(environmentId, localId, items[index])
    } catch (error) {
      if (ended.aborted) return
      const text = work.errorText(error, "操作没有成功，请稍后再试")
      for (const { localId } of group) fail(localId, text)
    }
  }

  /** Has the computer prepare images again. Resolves to those that it can't read or no longer has. */
  const prepareAgain = async (
    environmentId: EnvironmentId,
    materials: ReadonlyArray<ImageMaterial>
  ): Promise<ReadonlyArray<ImageMaterial>> => {
    const lost: Array<ImageMaterial> = []
    for (let start = 0; start < materials.length; start += PREPARED_AT_ONCE) {
      const group = materials.slice(start, start + PREPARED_AT_ONCE)
      const sources = group.flatMap((material) => sourceOf(material) ?? [])
      const items = await work.prepare(environmentId, sources, ended)
      for (const [index, material] of group.entries()) {
        const { error = "", sourceId = "" } = items[index] ?? {}
        if (error !== null) lost.push(material)
        else
          update(material.localId, ({ prepared, ...each }) => ({
            ...each,
            ...(prepared && { prepared: { ...prepared, sourceId } })
          }))
      }
    }
    return lost
  }

  return {
    /**
     * Has the computer prepare images again that were ready: it forgets them with a new start of its program. They stay as they
     * are on the screen meanwhile. False where some of them have failed now.
     */
    bringAgain: async (
      environmentId: EnvironmentId,
      materials: ReadonlyArray<ImageMaterial>
    ): Promise<boolean> => {
      const gone: Array<ImageMaterial> = []
      const sent: Array<ImageMaterial> = []
      for (const material of await prepareAgain(environmentId, materials)) {
        const { attachment, localId } = material
        if (attachment === undefined) {
          gone.push(material)
          continue
        }
        const uploadedId = await work.upload(environmentId, attachment, ended, () => undefined)
        update(localId, (each) => ({ ...each, uploadedId }))
        sent.push({ ...material, uploadedId })
      }
      gone.push(...(await prepareAgain(environmentId, sent)))
      for (const { localId } of gone) fail(localId, "电脑没能再次读取这张图")
      return gone.length === 0
    },

    /** Uploads one after another, then has the computer look at all that came through. */
    bring: async (environmentId: EnvironmentId, localIds: ReadonlyArray<string>): Promise<void> => {
      // Noted right after each upload: an image that failed may be retried on its own meanwhile, and must not be prepared
      // twice.
      const waiting: Array<string> = []
      for (const localId of localIds) {
        const material = find(localId)
        if (material?.status === "uploading") await upload(environmentId, material)
        if (ended.aborted) return
        if (find(localId)?.status === "analyzing") waiting.push(localId)
      }
      for (let start = 0; start < waiting.length && !ended.aborted; start += PREPARED_AT_ONCE)
        await prepare(environmentId, waiting.slice(start, start + PREPARED_AT_ONCE))
    },

    /** For an image that was taken out: ends its upload, and has the computer delete what it has not prepared. */
    giveUp: (
      environmentId: EnvironmentId | null,
      { localId, prepared, status, uploadedId }: ImageMaterial
    ): void => {
      uploads.get(localId)?.abort()
      const isLeft = status !== "uploading" && prepared === undefined
      if (environmentId && isLeft && uploadedId !== undefined) work.forgetUpload(environmentId, uploadedId)
    }
  }
}
