import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useEffect, useEffectEvent } from "react"
import { useGoBackWhenDone } from "../theme/navigation/useGoBack"
import { subscribeDeletions } from "./threadActions"

/**
 * Closes the conversation once it is deleted here. That takes its time, and a foldable that is opened or closed meanwhile
 * shows the conversation in another place.
 */
export const useCloseWhenDeleted = (thread: ScopedThreadRef): void => {
  const shown = threadKey(thread)
  const close = useEffectEvent(useGoBackWhenDone())
  useEffect(() => subscribeDeletions((deleted) => deleted === shown && close()), [shown])
}
