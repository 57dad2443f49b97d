import { appState } from "./appState"

type Save = () => Promise<unknown>

const saves = new Set<Save>()

/**
 * Whatever is kept in memory for a moment says here how it gets to the disk. `save` is called before the app starts
 * anew, and when it goes to the background, where the system may end it without notice. It rejects if something is not
 * saved. The result ends that.
 */
export const saveBeforeEnd = (save: Save): (() => void) => {
  saves.add(save)
  return () => void saves.delete(save)
}

/** Rejects if something could not be saved, once all else is. */
export const saveEverything = async (): Promise<void> => {
  const results = await Promise.allSettled(Array.from(saves, async (save) => save()))
  const failed = results.find(({ status }) => status === "rejected")
  if (failed?.status === "rejected") throw failed.reason
}

appState.subscribe((state) => {
  // Each tells of its failures itself.
  if (state === "background") saveEverything().catch(() => undefined)
})
