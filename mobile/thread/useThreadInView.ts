import { scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useEffect } from "react"
import { noteThreadInView } from "../outbox/delivery/threadsInView"
import { useIsSeen } from "../theme/navigation/useIsSeen"

/** While this conversation is seen, no alert says why a message to it came back. */
export const useThreadInView = ({ environmentId, threadId }: ScopedThreadRef): void => {
  const isSeen = useIsSeen()
  const key = scopedThreadKey(environmentId, threadId)
  useEffect(() => (isSeen ? noteThreadInView(key) : undefined), [isSeen, key])
}
