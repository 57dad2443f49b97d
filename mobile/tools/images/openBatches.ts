import { useSyncExternalStore } from "react"
import { holdRestart } from "../../platform/device/unfinishedWork"
import { freshBatch, type ImageProcessingState } from "./batch/batchState"
import { createImageBatch, type ImageBatch } from "./batch/imageBatch"
import { imageWork } from "./imageProcessing"

// A link can lead from the lawyer's images to another client's case, where she photographs papers, too. So there can be several
// batches at a time. Each screen is given the key of its own.

interface Open {
  readonly batch: ImageBatch
  /** How many screens have begun the batch, or gone on with it. */
  screens: number
}

const open = new Map<string, Open>()

// The app does not restart by itself while there are images. They would not be lost, but all would have to go to the computer
// again.
let mayRestart: (() => void) | null = null
const holdRestartIfNeeded = () => {
  const isNeeded = Array.from(open.values(), ({ batch }) => batch.get()).some(
    ({ materials, result }) => materials.length > 0 && result === null
  )
  if (isNeeded) mayRestart ??= holdRestart("图片处理里的图片")
  else {
    mayRestart?.()
    mayRestart = null
  }
}

export const beginBatch = (begun?: Partial<ImageProcessingState>): ImageBatch => {
  const batch = createImageBatch(freshBatch(begun), imageWork)
  open.set(batch.draftKey, { batch, screens: 0 })
  batch.subscribe(holdRestartIfNeeded)
  return batch
}

/** Begins a batch for the same case, to which the next images most likely belong. */
export const beginNextBatch = ({ caseOn, environmentId, projectId }: ImageProcessingState): ImageBatch => {
  const next = beginBatch({ caseOn, environmentId, projectId, isCaseProposed: true })
  imageWork.keep(next.get())
  return next
}

/** The batch with this key. Undefined if it has ended. */
export const findBatch = (draftKey: string | null): ImageBatch | undefined => open.get(draftKey ?? "")?.batch

/** To be called by the first screen of a batch, which closes last. If several show the same batch, it ends with the last of them. */
export const keepOpen = ({ draftKey }: ImageBatch): (() => void) => {
  const own = open.get(draftKey)!
  own.screens++
  return () => {
    own.screens--
    // An open screen whose code a developer has just changed calls this again at once.
    queueMicrotask(() => {
      if (own.screens > 0) return
      open.delete(draftKey)
      own.batch.end([...open.keys()])
    })
  }
}

export const useBatchState = ({ get, subscribe }: ImageBatch): ImageProcessingState =>
  useSyncExternalStore(subscribe, get)
