import { useAtomValue } from "@effect/atom-react/Hooks"
import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { useEffect, useState } from "react"
import { askUnlessJustAnswered, useKnown } from "../../connection/cachedQuery"
import { assistantAtom, refreshAssistant } from "./assistantAtom"
import { assistantComputersAtom, pickAssistantComputer } from "./assistantComputers"

/** How often the steward's own screen asks. */
export const ASSISTANT_SHEET_REFRESH_MS = 15_000
/** While the steward answers, every screen asks at least this often. */
const ASSISTANT_RUNNING_REFRESH_MS = 2500
/** For badges, which only show a number. */
export const ASSISTANT_BADGE_REFRESH_MS = 120_000

/** What stays is chosen once it is known which computers are there, or after this at the latest. */
const LONGEST_CHOICE_MS = 2000

export interface AssistantState {
  /** It is not known yet whose steward this will be. */
  readonly isBeingChosen: boolean
  /** Null where no computer has a steward, and while one is being chosen. */
  readonly environmentId: string | null
  readonly environmentLabel: string | null
  readonly snapshot: VeskoraAssistantSnapshot | null
  /** When this phone got the snapshot, in ISO 8601. */
  readonly fetchedAt: string | null
  /** The cards and messages whose decision or text waits until the computer can be reached. */
  readonly queuedIds: ReadonlyArray<string>
  readonly reachable: boolean
  /** It will be reachable in a moment. */
  readonly isComing: boolean
  /** Cards may be decided here. */
  readonly actions: boolean
  /** Prompts may be sent. */
  readonly v2: boolean
  readonly offlineSync: boolean
  readonly refresh: () => Promise<void>
  /** For a page that opens: asks too, unless the steward has just said all. */
  readonly look: () => void
}

interface AssistantOptions {
  /** False while the screen is not seen: then the computer is not asked. */
  readonly active: boolean
  readonly intervalMs: number
  /** Whose steward: a question about a case goes to the computer that has the case. Left out, the app finds one. */
  readonly environmentId?: string | undefined
  /**
   * For a screen on which the lawyer reads and decides: it keeps the steward that it shows, also when that is cut off.
   */
  readonly stays?: boolean
}

const NOBODY: ReadonlyArray<string> = []

const useComputers = (environmentId: string | undefined) => {
  const all = useAtomValue(assistantComputersAtom)
  return environmentId === undefined ? all : all.filter((each) => each.environmentId === environmentId)
}

/** The steward, as it last said and with all that was decided since. */
export const useAssistant = ({
  active,
  environmentId,
  intervalMs,
  stays = false
}: AssistantOptions): AssistantState => {
  const computers = useComputers(environmentId)
  const [shown, setShown] = useState<string | null>(null)
  const [isRunning, setIsRunning] = useState(false)
  const known = useKnown(
    computers.map((computer) => assistantAtom(computer.environmentId)),
    active,
    isRunning ? Math.min(intervalMs, ASSISTANT_RUNNING_REFRESH_MS) : intervalMs
  )
  const knownOf = (id: string | undefined) =>
    known[computers.findIndex((computer) => computer.environmentId === id)]

  const [hasTime, setHasTime] = useState(stays)
  useEffect(() => {
    if (!hasTime) return undefined
    const timer = setTimeout(() => setHasTime(false), LONGEST_CHOICE_MS)
    return () => clearTimeout(timer)
  }, [hasTime])
  // Otherwise a link would stay with whoever answers first, and the button beside the tabs would open another's.
  const isBeingChosen =
    hasTime &&
    shown === null &&
    computers.length > 1 &&
    computers.some(({ canFetch, environmentId: id, isComing }) => {
      const its = knownOf(id)
      return isComing || (canFetch && its?.isAsking === true && its.answer === null)
    })

  const computer = isBeingChosen
    ? null
    : pickAssistantComputer(computers, {
        has: (id) => knownOf(id)?.answer != null,
        shown: environmentId ?? shown
      })
  const { answer = null, fetchedAt = null } = knownOf(computer?.environmentId) ?? {}
  const snapshot = answer?.snapshot ?? null
  if (stays && computer !== null && snapshot !== null && computer.environmentId !== shown) {
    setShown(computer.environmentId)
  }
  const runs = snapshot?.conversationStatus === "running"
  if (runs !== isRunning) setIsRunning(runs)

  const {
    actions = false,
    canFetch = false,
    isComing = false,
    offlineSync = false,
    v2 = false
  } = computer ?? {}
  const reachable = computers.filter((each) => each.canFetch)
  return {
    isBeingChosen,
    environmentId: computer?.environmentId ?? null,
    environmentLabel: computer?.label ?? null,
    snapshot,
    fetchedAt,
    queuedIds: answer?.queuedIds ?? NOBODY,
    reachable: canFetch,
    isComing,
    actions: actions || (offlineSync && snapshot?.mobileActions !== undefined),
    v2: v2 || offlineSync,
    offlineSync,
    refresh: async () => {
      await Promise.all(reachable.map((each) => refreshAssistant(each.environmentId)))
    },
    look: () => askUnlessJustAnswered(reachable.map((each) => assistantAtom(each.environmentId)))
  }
}
