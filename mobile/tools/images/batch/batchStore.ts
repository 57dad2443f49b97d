import { makeListeners } from "@quarnix/shared/listeners"
import type { ImageMaterial } from "../imageMaterials"
import { freshBatch, type ImageProcessingState } from "./batchState"

/** The one batch that is on the screen. */
export const createBatchStore = () => {
  let batch = freshBatch()
  let ending = new AbortController()
  const { subscribe, tell } = makeListeners()

  const change = (patch: Partial<ImageProcessingState>): void => {
    batch = { ...batch, ...patch }
    tell()
  }
  return {
    subscribe,
    change,
    get: () => batch,
    /** Is aborted when another batch takes the place of this one. What still arrives then is not for the screen. */
    ending: (): AbortSignal => ending.signal,
    begin: (): void => {
      ending.abort()
      ending = new AbortController()
      change(freshBatch())
    },

    find: (localId: string) => batch.materials.find((each) => each.localId === localId),
    /** Does nothing for an image that was removed in the meantime. */
    update: (localId: string, to: (material: ImageMaterial) => ImageMaterial): void =>
      change({ materials: batch.materials.map((each) => (each.localId === localId ? to(each) : each)) })
  }
}

export type BatchStore = ReturnType<typeof createBatchStore>
