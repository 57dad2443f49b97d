import { getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { showTopToast } from "../../theme/overlays/topToast"
import type { ImageExportResult, ImageProcessingState } from "./batch/batchState"
import { imageBatch } from "./imageProcessing"
import { goOnWith } from "./leftImages"
import { leftImagesOf } from "./useLeftImages"

// A link can lead from the lawyer's images to another client's case, from where a second screen for images opens above the
// first. There is one batch for all of them, which belongs to the screen on top.

/** Long enough to read the name of a file. */
const TOLD_MS = 4000

interface ImageScreen {
  /** What it had when the next screen opened above it. */
  covered: ImageProcessingState | null
}

/** The one on top comes last. */
const screens: Array<ImageScreen> = []

const giveBack = (earlier: ImageProcessingState): void => {
  const { draftKey, environmentId, result } = earlier
  imageBatch.goBackTo(earlier)
  const left = leftImagesOf(draftKey, getComposerDraftSnapshot(draftKey))
  // Images of a PDF that has been made, or may have been, stay aside until the lawyer says what is to become of them.
  const isToBeMade = result === null && left.asked === undefined && left.images.length > 0
  if (isToBeMade && environmentId !== null) void goOnWith(left, { environmentId })
}

/** Begins an empty batch for a screen that opens. Returns what ends it: the screen below then has its own images again. */
export const openBatch = (): (() => void) => {
  const below = screens.at(-1)
  if (below !== undefined) {
    below.covered = imageBatch.get()
    imageBatch.reset()
  }
  const screen: ImageScreen = { covered: null }
  screens.push(screen)
  return () => {
    const isOnTop = screens.at(-1) === screen
    screens.splice(screens.indexOf(screen), 1)
    if (!isOnTop) return
    imageBatch.reset()
    const next = screens.at(-1)
    if (!next?.covered) return
    giveBack(next.covered)
    next.covered = null
  }
}

/** For a PDF that could not be made. A lawyer who has come back to its images before gets them now. */
export const giveBackImages = (draftKey: string): void => {
  const batch = imageBatch.get()
  if (batch.draftKey === draftKey && batch.materials.length === 0) giveBack(batch)
}

/**
 * For a PDF that is finished. If another screen covers that of its images, the lawyer sees the PDF when she comes back. If she has
 * come back before, or has closed that screen, she is told.
 */
export const tellOfPdf = (draftKey: string, result: ImageExportResult): void => {
  const screen = screens.find(({ covered }) => covered?.draftKey === draftKey)
  if (screen?.covered) screen.covered = { ...screen.covered, result }
  else if (imageBatch.get().result !== result)
    showTopToast(`已生成「${result.filename}」，在案件的产出里`, TOLD_MS)
}
