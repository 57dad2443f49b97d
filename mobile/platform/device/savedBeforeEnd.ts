import { appState } from "./appState"

type Save = () => Promise<unknown>

/** Longer than any disk takes. A save that never ends must not keep the next user from signing in. */
const PATIENCE_MS = 10_000

const saves = new Set<Save>()

/**
 * For code that holds changes in memory for a moment. `save` is called before the app starts anew, and when it goes to the
 * background, where the system may end it without notice. It has to reject if something is not saved. The returned function
 * takes `save` off the list.
 */
export const saveBeforeEnd = (save: Save): (() => void) => {
  saves.add(save)
  return () => void saves.delete(save)
}

const saveAll = async (): Promise<void> => {
  const results = await Promise.allSettled(Array.from(saves, async (save) => save()))
  const failed = results.find(({ status }) => status === "rejected")
  if (failed?.status === "rejected") throw failed.reason
}

/** Rejects if something could not be saved, once all else is. */
export const saveEverything = async (): Promise<void> => {
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error("Something takes too long to be saved.")), PATIENCE_MS)
  })
  await Promise.race([saveAll(), tooLate]).finally(() => clearTimeout(timer))
}

appState.subscribe((state) => {
  // Each `save` reports its own failures.
  if (state === "background") saveEverything().catch(() => undefined)
})
