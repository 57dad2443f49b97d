import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { keptValues } from "../../kept/keptValues"
import { settleDismissed } from "../chat/pressing"
import { assistantComputersAtom } from "../data/assistantComputers"
import { dismissedNotes, TAKE_BACK_MS } from "./dismissedNotes"

/** Tells the computers of dismissed notes once nobody has taken them back, until the returned function is called. */
export const tellOfDismissed = (): (() => void) => {
  /** The time to undo starts again with the app, for notes that were dismissed before it was closed. */
  const since = Date.now()
  let timer: ReturnType<typeof setTimeout> | undefined
  const look = () => {
    clearTimeout(timer)
    const computers = appAtomRegistry
      .get(assistantComputersAtom)
      // A dismissal waits while its computer can't be told, and can be undone until then.
      .filter(({ canFetch, offlineSync }) => canFetch || offlineSync)
    const waits = computers.flatMap(({ environmentId }) =>
      dismissedNotes(environmentId).flatMap((note) => {
        const passed = Date.now() - Math.max(since, note.dismissedAt)
        // If the clock was set back, the dismissal is sent at once. Otherwise it could wait for a long time.
        if (passed >= 0 && passed < TAKE_BACK_MS) return [TAKE_BACK_MS - passed]
        void settleDismissed(environmentId, note)
        return []
      })
    )
    if (waits.length > 0) timer = setTimeout(look, Math.min(...waits))
  }
  const ends = [
    keptValues.subscribe(look),
    appAtomRegistry.subscribe(assistantComputersAtom, look, { immediate: true })
  ]
  return () => {
    clearTimeout(timer)
    for (const end of ends) end()
  }
}
