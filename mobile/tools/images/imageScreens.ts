import { getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import type { ImageExportResult, ImageProcessingState } from "./batch/batchState"
import { imageBatch } from "./imageProcessing"
import { goOnWith } from "./leftImages"
import { leftImagesOf } from "./useLeftImages"

// A link can lead from the lawyer's images to another client's case, from where a second screen for images opens above the
// first. There is one batch for all of them, which belongs to the screen on top.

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
    if (next?.covered) giveBack(next.covered)
  }
}

/** A PDF may be finished while another screen covers that of its images, which then shows it when the lawyer comes back. */
export const showWhenBack = (draftKey: string, result: ImageExportResult): void => {
  for (const screen of screens)
    if (screen.covered?.draftKey === draftKey) screen.covered = { ...screen.covered, result }
}
