import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { withThreadChange } from "@quarnix/client-runtime/state/threads/threadChanges"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import * as Option from "effect/Option"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { changesAtComputerAtom } from "../../connection/threadChanges"
import { environmentThreadDetails } from "../../outbox/delivery/environmentThreadDetails"
import {
  type PendingThreadCreation,
  pendingThreadCreationAtom
} from "../../outbox/delivery/pendingThreadCreation"
import {
  pendingThreadCreationShell,
  resolvePendingThreadCreation,
  threadShellOfDetail
} from "./threadCreation"

/** How far the creation of a thread is. Null, except while its first message is still to make it, and if that has failed. */
export const threadCreationAtom = threadFamily("creation", (get, thread): PendingThreadCreation | null => {
  const pending = get(pendingThreadCreationAtom(thread))
  const previous = Option.getOrNull(get.self<PendingThreadCreation | null>())
  // Most threads were made long ago. Without this line, the cell would follow their answers, which grow.
  if (pending === null && previous === null) return null
  return resolvePendingThreadCreation({
    pending,
    previous,
    detail: get(environmentThreadDetails.detailAtom(thread))
  })
})

/** The thread as lists show it; one that is in no list, or on no computer yet, as far as it is known. */
export const selectedThreadAtom = threadFamily("selected", (get, thread): ScopedThreadShell | null => {
  const listed = get(environmentThreadShells.threadShellAtom(thread))
  if (listed !== null) return listed
  const detail = get(environmentThreadDetails.detailAtom(thread))
  const pending = get(pendingThreadCreationAtom(thread))
  const known = detail ? threadShellOfDetail(detail) : pending && pendingThreadCreationShell(pending.message)
  return get(changesAtComputerAtom(thread.environmentId))
    .filter(({ threadId }) => threadId === thread.threadId)
    .reduce<ScopedThreadShell | null>((shown, change) => shown && withThreadChange(shown, change), known)
})
