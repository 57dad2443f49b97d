import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import * as Option from "effect/Option"
import { CLOCKS_DIFFER_MS } from "../connection/moments"
import { environmentThreadDetails } from "../outbox/delivery/environmentThreadDetails"
import { activeWorkStartedAtAtom } from "./threadAtoms"

/** What the agent is at, and since when. */
export interface Working {
  /** When the work began, by the computer's clock. Null while the agent rests. */
  readonly startedAt: string | null
  /** When the work began, by the phone's clock. Null while the agent rests, or the phone does not know. */
  readonly since: string | null
  /** True if the phone was following the conversation when this work began. */
  readonly isSeen: boolean
  /** When something last happened in the conversation, by the computer's clock. */
  readonly heardAt: string | null
  /** How far the phone's clock is ahead of the computer's. Infinity until the phone has heard of something as it happened. */
  readonly aheadMs: number
  /** True if the phone hears of everything as it happens. */
  readonly isLive: boolean
}

const isoTime = (at: number) => new Date(at).toISOString()

/**
 * The clocks of phone and computer may be hours apart. Work that begins while the phone follows the conversation begins now. When
 * older work began shows with the next event, which tells how far the clocks are apart.
 */
export const nextWorking = (
  before: Working | null,
  news: Pick<Working, "heardAt" | "isLive" | "startedAt">,
  now: number
): Working => {
  const { heardAt, isLive, startedAt } = news
  const follows = isLive && before?.isLive === true
  const isNews = follows && heardAt !== null && heardAt !== before.heardAt
  // The difference includes the time that the news took, so the smallest one is the best.
  const aheadMs = Math.min(before?.aheadMs ?? Infinity, isNews ? now - Date.parse(heardAt) : Infinity)
  const working = { ...news, aheadMs }
  if (startedAt === null) return { ...working, since: null, isSeen: false }
  if (before?.startedAt === startedAt ? before.isSeen : follows) {
    return { ...working, since: before?.startedAt === startedAt ? before.since : isoTime(now), isSeen: true }
  }
  const isApart = Number.isFinite(aheadMs) && Math.abs(aheadMs) > CLOCKS_DIFFER_MS
  return { ...working, since: isApart ? isoTime(Date.parse(startedAt) + aheadMs) : startedAt, isSeen: false }
}

const workingAtom = threadFamily("working", (get, thread) =>
  nextWorking(
    Option.getOrNull(get.self<Working>()),
    {
      startedAt: get(activeWorkStartedAtAtom(thread)),
      heardAt: get(environmentThreadDetails.detailAtom(thread))?.updatedAt ?? null,
      isLive: get(environmentThreadDetails.statusAtom(thread)) === "live"
    },
    Date.now()
  )
)

/** Since when the agent has been at work, for a running clock on this phone. Null while it rests. */
export const workingSinceAtom = threadFamily("working-since", (get, thread) => get(workingAtom(thread)).since)
