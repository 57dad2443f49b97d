import { makeListeners } from "@quarnix/shared/listeners"
import type { ImageMaterial } from "../imageMaterials"
import type { ImageProcessingState } from "./batchState"

export const createBatchStore = (begun: ImageProcessingState) => {
  let batch = begun
  const ending = new AbortController()
  const { subscribe, tell } = makeListeners()

  const change = (patch: Partial<ImageProcessingState>): void => {
    batch = { ...batch, ...patch }
    tell()
  }
  return {
    subscribe,
    change,
    get: () => batch,
    /** Is aborted once no screen shows the batch any more. */
    ended: ending.signal,
    end: (): void => {
      ending.abort()
      change({ materials: [], exporting: false })
    },

    find: (localId: string) => batch.materials.find((each) => each.localId === localId),
    /** Does nothing for an image that was removed in the meantime. */
    update: (localId: string, to: (material: ImageMaterial) => ImageMaterial): void =>
      change({ materials: batch.materials.map((each) => (each.localId === localId ? to(each) : each)) })
  }
}

export type BatchStore = ReturnType<typeof createBatchStore>
