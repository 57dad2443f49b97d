import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { DraftComposerAttachment } from "../../../outbox/attachments/draftAttachment"
import type { CaseImage } from "../../../outbox/drafts/keptBatch"
import { UserFacingError } from "../../../theme/text/errorTexts"
import { type ImageMaterial, MAX_MATERIALS } from "../imageMaterials"
import type { KeptImage } from "../keptImages"
import type { ImageExportResult, ImageProcessingState } from "./batchState"
import { createBatchStore } from "./batchStore"
import { createImagesToComputer, startedAgain } from "./imagesToComputer"
import type { ImageExport, ImageWork } from "./imageWork"

const copiesOf = (materials: ReadonlyArray<ImageMaterial>): ReadonlyArray<DraftComposerAttachment> =>
  materials.flatMap(({ attachment }) => attachment ?? [])

const sourcesOf = (materials: ReadonlyArray<ImageMaterial>): ReadonlyArray<string> =>
  materials.flatMap(({ prepared }) => prepared?.sourceId ?? [])

const toBeSent = (attachment: DraftComposerAttachment) =>
  ({ localId: attachment.id, attachment, name: attachment.name, status: "uploading" }) as const

const toBePrepared = (localId: string, { name, ...caseRef }: CaseImage) =>
  ({ localId, name, caseRef, status: "analyzing" }) as const

const LOST = "有图片电脑没能再次读取，请回去看看是哪张。手机上的图片都还在，不用重拍。"

/** Images on their way into one PDF. What still arrives once the batch has ended is released on its computer. */
export const createImageBatch = (begun: ImageProcessingState, work: ImageWork) => {
  const { draftKey } = begun
  const store = createBatchStore(begun)
  const { change, ended, find, get, subscribe } = store
  const { bring, bringAgain, giveUp } = createImagesToComputer(store, work)
  let made = 0

  /** Makes and stores a change by the lawyer. If there is a PDF already, the batch is to become another one. */
  const edit = (patch: Partial<ImageProcessingState>) => {
    change({ ...patch, result: null })
    work.keep(get())
  }

  /** Whatever screen they come from, all images of a batch go to one computer. */
  const add = async (given: EnvironmentId, materials: ReadonlyArray<Omit<ImageMaterial, "progress">>) => {
    const environmentId = (get().materials.length > 0 && get().environmentId) || given
    const added = materials.map((material) => ({ ...material, progress: 0 }))
    edit({ environmentId, materials: [...get().materials, ...added] })
    await bring(
      environmentId,
      added.map(({ localId }) => localId)
    )
  }

  const forget = (environmentId: EnvironmentId | null, materials: ReadonlyArray<ImageMaterial>) => {
    for (const material of materials) giveUp(environmentId, material)
    work.forgetCopies(copiesOf(materials))
  }

  const freeSlots = () => Math.max(0, MAX_MATERIALS - get().materials.length)

  /** Does nothing once there are images: they stay with their computer. */
  const chooseComputer = (environmentId: EnvironmentId) => {
    if (get().materials.length === 0) change({ environmentId })
  }

  /** The same PDF, after its images were brought to the computer again and got new ids. Null if the computer lacks some. */
  const askedAgain = async (
    environmentId: EnvironmentId,
    wanted: ImageExport,
    used: ReadonlyArray<ImageMaterial>
  ): Promise<ImageExport | null> => {
    if (!(await bringAgain(environmentId, used))) return null
    const sourceIds = new Map(
      used.map(({ localId, prepared }) => [prepared?.sourceId, find(localId)?.prepared?.sourceId])
    )
    const items = wanted.items.map((item) => ({
      ...item,
      sourceId: sourceIds.get(item.sourceId) ?? item.sourceId
    }))
    return { ...wanted, items }
  }

  return {
    draftKey,
    ended,
    get,
    subscribe,
    change: (patch: Partial<Pick<ImageProcessingState, "materials" | "projectId" | "settings">>) => {
      const { projectId } = patch
      const caseOn = projectId === null ? null : get().environmentId
      const next = projectId === undefined ? patch : { ...patch, caseOn, isCaseProposed: false }
      const isNews = Object.entries(next).some(
        ([name, value]) => get()[name as keyof ImageProcessingState] !== value
      )
      if (isNews) edit(next)
    },

    /** Keeps the case that the screen proposes, so that images that are left are offered again for it. */
    propose: (projectId: string): void => {
      const { caseOn, environmentId } = get()
      if (caseOn === null) edit({ projectId, caseOn: environmentId, isCaseProposed: true })
    },

    chooseComputer,

    /** Ends the batch. Images on the phone are offered again later. `others` are the keys of the batches that stay open. */
    end: (others: ReadonlyArray<string> = []): void => {
      const { environmentId, exporting, materials } = get()
      store.end()
      forget(environmentId, materials)
      const prepared = sourcesOf(materials)
      // While the computer makes a PDF, it needs the images.
      if (environmentId && !exporting && prepared.length > 0)
        work.forgetBatch(draftKey, environmentId, prepared, others)
    },

    /** Brings the images that the phone has kept of a batch that had ended. */
    resume: (environmentId: EnvironmentId, images: ReadonlyArray<KeptImage>): Promise<void> =>
      add(
        environmentId,
        images
          .slice(0, MAX_MATERIALS)
          .flatMap(({ attachment, id, ofCase }) =>
            ofCase === undefined ? (attachment ? toBeSent(attachment) : []) : toBePrepared(id, ofCase)
          )
      ),

    /** Adds photographs and pictures from the phone. Answers with how many there was no room for. */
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

    /** Adds an image of a case. False when there is no room. */
    addCaseImage: async (
      environmentId: EnvironmentId,
      place: { readonly projectId: string; readonly path: string; readonly name: string }
    ): Promise<boolean> => {
      if (freeSlots() === 0) return false
      // What is made of one client's papers is not proposed for another's case.
      const { isCaseProposed, projectId } = get()
      if (projectId === null || isCaseProposed)
        edit({ projectId: place.projectId, caseOn: environmentId, isCaseProposed: false })
      await add(environmentId, [toBePrepared(`img-${Date.now()}-${++made}`, { ...place, environmentId })])
      return true
    },

    /**
     * Begins another PDF if images have become ready since the last one was asked for. For a lawyer who goes on to the layout.
     */
    renew: (): void => {
      const { materials, result } = get()
      const isNew = ({ localId, status }: ImageMaterial) =>
        status === "ready" && result?.images.includes(localId) === false
      if (materials.some(isNew)) edit({})
    },

    /** Tries all failed images again: what was in the way of one is most likely gone for the others, too. */
    retry: async (): Promise<void> => {
      const { environmentId, materials } = get()
      const failed = materials.filter(({ status }) => status === "failed")
      if (environmentId === null || failed.length === 0) return
      edit({ materials: materials.map((each) => (each.status === "failed" ? startedAgain(each) : each)) })
      await bring(
        environmentId,
        failed.map(({ localId }) => localId)
      )
    },

    remove: (localIds: ReadonlyArray<string>): void => {
      const { environmentId, materials } = get()
      const removed = materials.filter(({ localId }) => localIds.includes(localId))
      if (removed.length === 0) return
      work.release(draftKey, localIds)
      edit({ materials: materials.filter((each) => !removed.includes(each)) })
      forget(environmentId, removed)
      const prepared = sourcesOf(removed)
      if (environmentId && prepared.length > 0) work.forgetPrepared(environmentId, prepared)
    },

    exportPdf: async (environmentId: EnvironmentId, wanted: ImageExport): Promise<ImageExportResult> => {
      const used = get().materials.filter(({ status }) => status === "ready")
      const images = used.map(({ localId }) => localId)
      const ask = (what: ImageExport) => work.exportPdf(draftKey, environmentId, what, images)
      change({ exporting: true })
      try {
        const exported = await ask(wanted).catch(async (error: unknown) => {
          if (!work.isRefused(error) || ended.aborted) throw error
          // The computer may have lost the images in the meantime, while the phone still has them.
          const again = await askedAgain(environmentId, wanted, used)
          if (again === null) throw new UserFacingError(LOST)
          return ask(again)
        })
        const result = { ...exported, environmentId, projectId: wanted.projectId, images }
        if (!ended.aborted) change({ result })
        else work.forgetCopies(copiesOf(used))
        return result
      } finally {
        if (!ended.aborted) change({ exporting: false })
      }
    }
  }
}

export type ImageBatch = ReturnType<typeof createImageBatch>
