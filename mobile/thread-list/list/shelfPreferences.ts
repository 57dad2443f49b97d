import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { boolean, definePreferences } from "../../persistence/preferences/preferences"
import { choose, mobilePreferencesAtom, usePreferences } from "../../persistence/preferences/preferencesState"

const shelfPreferences = definePreferences({
  threadListSnoozedShelfExpanded: boolean,
  threadListSettledShelfExpanded: boolean
})

/** Goes by what is chosen now, not by what a view was drawn with: of two quick presses the second takes back the first. */
const toggle = (shelf: "threadListSettledShelfExpanded" | "threadListSnoozedShelfExpanded") => () => {
  const stored = AsyncResult.getOrElse(appAtomRegistry.get(mobilePreferencesAtom), () => null)
  if (stored !== null) choose(shelfPreferences, { [shelf]: shelfPreferences.of(stored)[shelf] !== true })
}

const toggleSnoozedShelf = toggle("threadListSnoozedShelfExpanded")
const toggleSettledShelf = toggle("threadListSettledShelfExpanded")

/** Which shelves are open, in all lists and after the next start. */
export const useThreadListV2ShelfPreferences = () => {
  const chosen = usePreferences(shelfPreferences)
  return {
    loaded: chosen !== null,
    snoozedShelfExpanded: chosen?.threadListSnoozedShelfExpanded === true,
    settledShelfExpanded: chosen?.threadListSettledShelfExpanded === true,
    toggleSnoozedShelf,
    toggleSettledShelf
  }
}
