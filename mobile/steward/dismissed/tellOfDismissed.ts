import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { keptValues } from "../../kept/keptValues"
import { settleDismissed } from "../chat/pressing"
import { assistantComputersAtom } from "../data/assistantComputers"
import { dismissedNotes, TAKE_BACK_MS } from "./dismissedNotes"

/** Tells the computers of dismissed notes once nobody has taken them back, until the returned function is called. */
export const tellOfDismissed = (): (() => void) => {
  /** Who has just opened the app can still take back what she dismissed before. */
  const since = Date.now()
  let timer: ReturnType<typeof setTimeout> | undefined
  const look = () => {
    clearTimeout(timer)
    const computers = appAtomRegistry
      .get(assistantComputersAtom)
      // What no computer can hear of waits, and can be taken back for as long.
      .filter(({ canFetch, offlineSync }) => canFetch || offlineSync)
    const waits = computers.flatMap(({ environmentId }) =>
      dismissedNotes(environmentId).flatMap((note) => {
        const passed = Date.now() - Math.max(since, note.dismissedAt)
        // A clock that was set back keeps nothing waiting.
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
