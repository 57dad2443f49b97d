import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import * as Option from "effect/Option"
import { environmentThreadDetails } from "../outbox/delivery/threadCreation"
import { activeWorkStartedAtAtom } from "./threadAtoms"

/** What the agent is at, and since when. */
export interface Working {
  /** By the computer's clock, or null while it rests. */
  readonly startedAt: string | null
  /** By the phone's clock, as far as it knows. */
  readonly since: string | null
  /** What the phone knows comes as it happens. */
  readonly isLive: boolean
}

/**
 * Two clocks may be hours apart. Work that begins while the phone follows begins now; of what was under way before, only the
 * computer knows when it began.
 */
export const nextWorking = (
  before: Working | null,
  { isLive, startedAt }: Omit<Working, "since">,
  now: number
): Working => {
  if (before !== null && before.startedAt === startedAt) return { ...before, isLive }
  const isSeen = startedAt !== null && isLive && before?.isLive === true
  return { startedAt, since: isSeen ? new Date(now).toISOString() : startedAt, isLive }
}

const workingAtom = threadFamily("working", (get, thread) =>
  nextWorking(
    Option.getOrNull(get.self<Working>()),
    {
      startedAt: get(activeWorkStartedAtAtom(thread)),
      isLive: get(environmentThreadDetails.statusAtom(thread)) === "live"
    },
    Date.now()
  )
)

/** Since when the agent has been at work, for a running clock on this phone. Null while it rests. */
export const workingSinceAtom = threadFamily("working-since", (get, thread) => get(workingAtom(thread)).since)
