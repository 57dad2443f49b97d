import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type {
  VeskoraImageExportItem,
  VeskoraImageExportLayout,
  VeskoraImagePrepareSource,
  VeskoraPreparedImage
} from "@quarnix/contracts/product/imageMethods"
import { makeListeners } from "@quarnix/shared/listeners"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { DEFAULT_SETTINGS, type ImageMaterial, MAX_MATERIALS } from "./imageMaterials"
import type { CaseImage, ImageSettings } from "./keptBatch"
import type { KeptImage } from "./keptImages"

export interface ImageExport {
  readonly projectId: string
  readonly filename: string
  readonly items: ReadonlyArray<VeskoraImageExportItem>
  readonly layout: VeskoraImageExportLayout
}

export interface ExportedPdf {
  readonly filename: string
  readonly pageCount: number
  readonly bytes: number
  readonly warnings: ReadonlyArray<string>
  /** In the case. */
  readonly path: string
}

export interface ImageExportResult extends ExportedPdf {
  readonly environmentId: EnvironmentId
  readonly projectId: string
}

export interface ImageProcessingState {
  /** Of the record that keeps all of it until there is a PDF. */
  readonly draftKey: string
  /** Does all the work of the batch. It is chosen with the first image. */
  readonly environmentId: EnvironmentId | null
  readonly materials: ReadonlyArray<ImageMaterial>
  readonly settings: ImageSettings
  /** The case that the PDF goes into. */
  readonly projectId: string | null
  readonly exporting: boolean
  readonly result: ImageExportResult | null
}

/** What the phone and the computers do for a batch. */
interface ImageWork {
  /** Answers with the id under which the computer holds it. */
  readonly upload: (
    environmentId: EnvironmentId,
    attachment: DraftComposerAttachment,
    signal: AbortSignal,
    onProgress: (fraction: number) => void
  ) => Promise<string>
  /** For an upload that nothing was prepared from. */
  readonly forgetUpload: (environmentId: EnvironmentId, uploadedId: string) => void
  /** Deletes the phone's copies, except of those that are kept for another time. */
  readonly forgetCopies: (attachments: ReadonlyArray<DraftComposerAttachment>) => void
  /** The batch as it is now is there after a sudden end too. */
  readonly keep: (batch: ImageProcessingState) => void
  /** These need not be kept for another time. */
  readonly release: (draftKey: string, images: ReadonlyArray<string>) => void
  readonly prepare: (
    environmentId: EnvironmentId,
    sources: ReadonlyArray<VeskoraImagePrepareSource>
  ) => Promise<ReadonlyArray<VeskoraPreparedImage>>
  /** Without ids, all that this phone had prepared. */
  readonly forgetPrepared: (environmentId: EnvironmentId, sourceIds?: ReadonlyArray<string>) => void
  /** Once it answers, these images need not be kept for another time. */
  readonly exportPdf: (
    draftKey: string,
    environmentId: EnvironmentId,
    wanted: ImageExport,
    images: ReadonlyArray<string>
  ) => Promise<ExportedPdf>
  readonly errorText: (error: unknown, fallback: string) => string
}

const EMPTY: Omit<ImageProcessingState, "draftKey"> = {
  environmentId: null,
  materials: [],
  settings: DEFAULT_SETTINGS,
  projectId: null,
  exporting: false,
  result: null
}

const DRAFT = "image-processing"

/** The batches that were left, the latest one last, by the drafts that keep them. */
export const leftBatches = (draftKeys: ReadonlyArray<string>, current: string): ReadonlyArray<string> =>
  draftKeys.filter((key) => key.startsWith(DRAFT) && key !== current).toSorted()

let batches = 0

/** Two may begin in one moment: what is left of one is kept while the next is made. */
const freshBatch = (): ImageProcessingState => ({
  ...EMPTY,
  draftKey: `${DRAFT}-${Date.now().toString(36)}-${++batches}`
})

const copiesOf = (materials: ReadonlyArray<ImageMaterial>): ReadonlyArray<DraftComposerAttachment> =>
  materials.flatMap(({ attachment }) => attachment ?? [])

const toBeSent = (attachment: DraftComposerAttachment) =>
  ({ localId: attachment.id, attachment, name: attachment.name, status: "uploading" }) as const

const toBePrepared = (localId: string, { name, ...caseRef }: CaseImage) =>
  ({ localId, name, caseRef, status: "analyzing" }) as const

const PREPARED_AT_ONCE = 20

const sourceOf = ({ caseRef, uploadedId }: ImageMaterial): VeskoraImagePrepareSource | null => {
  if (caseRef !== undefined) return { kind: "case_file", projectId: caseRef.projectId, path: caseRef.path }
  return uploadedId === undefined ? null : { kind: "upload", attachmentId: uploadedId }
}

/** One batch of images at a time. What still arrives for an earlier one is released on its computer, never shown. */
export const createImageBatch = (work: ImageWork) => {
  let batch = freshBatch()
  let generation = 0
  let made = 0
  const { subscribe, tell } = makeListeners()
  const uploads = new Map<string, AbortController>()

  const change = (patch: Partial<ImageProcessingState>) => {
    batch = { ...batch, ...patch }
    tell()
  }
  /** For what she changes. With a batch of which there is a PDF, she begins another one. */
  const edit = (patch: Partial<ImageProcessingState>) => {
    change({ ...patch, result: null })
    work.keep(batch)
  }
  const find = (localId: string) => batch.materials.find((each) => each.localId === localId)
  const update = (localId: string, patch: (material: ImageMaterial) => ImageMaterial) =>
    change({ materials: batch.materials.map((each) => (each.localId === localId ? patch(each) : each)) })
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
    if (find(localId) === undefined) {
      if (item?.sourceId) work.forgetPrepared(environmentId, [item.sourceId])
    } else if (item === undefined) fail(localId, "电脑没有返回这张图的结果")
    else if (item.error !== null) fail(localId, item.error)
    else {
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

  /** Uploads one after another, then has the computer look at all that came through. */
  const process = async (environmentId: EnvironmentId, localIds: ReadonlyArray<string>) => {
    const begunIn = generation
    // One that failed may be on its way again, by itself, before the others are all there.
    const waiting: Array<string> = []
    for (const localId of localIds) {
      const material = find(localId)
      if (material?.status === "uploading") await upload(environmentId, material)
      if (generation !== begunIn) return
      if (find(localId)?.status === "analyzing") waiting.push(localId)
    }
    for (let start = 0; start < waiting.length; start += PREPARED_AT_ONCE) {
      const group = waiting.slice(start, start + PREPARED_AT_ONCE).flatMap((localId) => {
        const material = find(localId)
        const source = material && sourceOf(material)
        return source ? [{ localId, source }] : []
      })
      if (group.length === 0) continue
      try {
        const items = await work.prepare(
          environmentId,
          group.map(({ source }) => source)
        )
        if (generation !== begunIn) {
          const late = items.map(({ sourceId }) => sourceId).filter((sourceId) => sourceId !== "")
          if (late.length > 0) work.forgetPrepared(environmentId, late)
          return
        }
        for (const [index, { localId }] of group.entries()) takeAnswer(environmentId, localId, items[index])
      } catch (error) {
        if (generation !== begunIn) return
        const text = work.errorText(error, "操作没有成功，请稍后再试")
        for (const { localId } of group) fail(localId, text)
      }
    }
  }

  /** Whatever screen they come from, all images of a batch go to one computer. */
  const add = async (given: EnvironmentId, materials: ReadonlyArray<Omit<ImageMaterial, "progress">>) => {
    const environmentId = (batch.materials.length > 0 && batch.environmentId) || given
    const added = materials.map((material) => ({ ...material, progress: 0 }))
    edit({ environmentId, materials: [...batch.materials, ...added] })
    await process(
      environmentId,
      added.map(({ localId }) => localId)
    )
  }

  /** Deletes the phone's copies, and on the computer the uploads that it has not prepared. */
  const forget = (environmentId: EnvironmentId | null, materials: ReadonlyArray<ImageMaterial>) => {
    for (const { localId, prepared, status, uploadedId } of materials) {
      uploads.get(localId)?.abort()
      const isLeft = status !== "uploading" && prepared === undefined
      if (environmentId && isLeft && uploadedId !== undefined) work.forgetUpload(environmentId, uploadedId)
    }
    work.forgetCopies(copiesOf(materials))
  }

  const freeSlots = () => Math.max(0, MAX_MATERIALS - batch.materials.length)

  /** Once there are images, they have their computer. */
  const chooseComputer = (environmentId: EnvironmentId) => {
    if (batch.materials.length === 0 && batch.environmentId !== environmentId)
      change({ environmentId, projectId: null })
  }

  /** What the phone has of it is offered again later. */
  const reset = () => {
    const { environmentId, materials, result } = batch
    generation += 1
    change(freshBatch())
    forget(environmentId, materials)
    if (environmentId && (result !== null || materials.some(({ prepared }) => prepared !== undefined)))
      work.forgetPrepared(environmentId)
  }

  return {
    get: () => batch,
    subscribe,
    change: (patch: Partial<Pick<ImageProcessingState, "materials" | "projectId" | "settings">>) => {
      const isNews = Object.entries(patch).some(
        ([name, value]) => batch[name as keyof ImageProcessingState] !== value
      )
      if (isNews) edit(patch)
    },

    chooseComputer,
    reset,

    /** Goes on with a batch that was left. */
    resume: async (
      left: Pick<ImageProcessingState, "draftKey" | "projectId" | "settings"> & {
        readonly environmentId: EnvironmentId
        readonly images: ReadonlyArray<KeptImage>
      }
    ): Promise<void> => {
      if (batch.materials.length > 0) return
      const { environmentId, images, ...rest } = left
      change(rest)
      const materials = images
        .slice(0, MAX_MATERIALS)
        .flatMap(({ attachment, id, ofCase }) =>
          ofCase === undefined ? (attachment ? toBeSent(attachment) : []) : toBePrepared(id, ofCase)
        )
      await add(environmentId, materials)
    },

    /** What is in no PDF yet is offered again. The next images are most likely for the same case. */
    startOver: (): void => {
      const { environmentId, projectId } = batch
      reset()
      edit({ environmentId, projectId })
    },

    /** Answers with how many there was no room for. */
    addLocalImages: async (
      environmentId: EnvironmentId,
      attachments: ReadonlyArray<DraftComposerAttachment>
    ): Promise<number> => {
      const fitting = attachments.slice(0, freeSlots())
      const dropped = attachments.slice(fitting.length)
      if (dropped.length > 0) work.forgetCopies(dropped)
      if (fitting.length > 0) await add(environmentId, fitting.map(toBeSent))
      return dropped.length
    },

    /** False when there is no room. */
    addCaseImage: async (
      environmentId: EnvironmentId,
      place: { readonly projectId: string; readonly path: string; readonly name: string }
    ): Promise<boolean> => {
      if (freeSlots() === 0) return false
      await add(environmentId, [toBePrepared(`img-${Date.now()}-${++made}`, { ...place, environmentId })])
      return true
    },

    /** From where it failed: what has reached the computer is not sent again. */
    retry: async (localId: string): Promise<void> => {
      const { environmentId } = batch
      const material = find(localId)
      if (environmentId === null || material?.status !== "failed") return
      const { error: _, ...rest } = material
      const status = sourceOf(material) === null ? "uploading" : "analyzing"
      const again = { ...rest, status, progress: 0 } as const
      edit({ materials: batch.materials.map((each) => (each === material ? again : each)) })
      await process(environmentId, [localId])
    },

    remove: (localId: string): void => {
      const material = find(localId)
      if (material === undefined) return
      work.release(batch.draftKey, [localId])
      edit({ materials: batch.materials.filter((each) => each !== material) })
      forget(batch.environmentId, [material])
      if (batch.environmentId && material.prepared)
        work.forgetPrepared(batch.environmentId, [material.prepared.sourceId])
    },

    exportPdf: async (environmentId: EnvironmentId, wanted: ImageExport): Promise<ImageExportResult> => {
      const begunIn = generation
      const { draftKey, materials } = batch
      const used = materials.filter(({ status }) => status === "ready")
      change({ exporting: true })
      try {
        const exported = await work.exportPdf(
          draftKey,
          environmentId,
          wanted,
          used.map(({ localId }) => localId)
        )
        const result = { ...exported, environmentId, projectId: wanted.projectId }
        if (generation === begunIn) change({ result })
        else work.forgetCopies(copiesOf(used))
        return result
      } finally {
        if (generation === begunIn) change({ exporting: false })
      }
    }
  }
}
