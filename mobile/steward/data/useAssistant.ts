import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { useEffect, useRef, useState } from "react"
import { askUnlessJustAnswered, useKnown } from "../../connection/cachedQuery"
import { workbenchOf } from "../../mailbox/records/workbenchAnswers"
import { assistantAtom } from "./assistantAtom"
import { assistantComputersAtom, pickAssistantComputer } from "./assistantComputers"

/** How often the steward's own screen asks. */
export const ASSISTANT_SHEET_REFRESH_MS = 15_000
/** While the steward answers, every screen asks at least this often. */
const ASSISTANT_RUNNING_REFRESH_MS = 2500
/** How often a badge fetches the steward's answer. It only shows a number. */
export const ASSISTANT_BADGE_REFRESH_MS = 120_000

/** How long a screen with `stays` may wait for all computers before it chooses a steward. */
const LONGEST_CHOICE_MS = 2000

interface ChosenSteward {
  /** True until it is decided which computer's steward is shown. */
  readonly isBeingChosen: boolean
  /** The computer whose steward is shown. Null if no computer has a steward, or while one is being chosen. */
  readonly environmentId: string | null
  readonly snapshot: VeskoraAssistantSnapshot | null
}

interface AssistantOptions {
  /** False while the screen is not seen: then the computer is not asked. */
  readonly active: boolean
  readonly intervalMs: number
  /**
   * The computer whose steward is wanted: a question about a case goes to the computer that has the case. If absent, the app
   * chooses one.
   */
  readonly environmentId?: string | undefined
  /**
   * For a screen on which the lawyer reads and decides: it keeps the steward that it shows, also when that is cut off.
   */
  readonly stays?: boolean
}

const useComputers = (environmentId: string | undefined) => {
  const all = useAtomValue(assistantComputersAtom)
  return environmentId === undefined ? all : all.filter((each) => each.environmentId === environmentId)
}

/** Fetches the computer's calendar again after the steward has finished something, which may have added a date. */
const useDatesAfterWork = (computer: string | undefined, snapshot: VeskoraAssistantSnapshot | null) => {
  const done = snapshot && snapshot.doneToday.map(({ id, version }) => `${id} ${version}`).join()
  const seen = useRef({ computer, done })
  useEffect(() => {
    const { current } = seen
    seen.current = { computer, done }
    if (computer === undefined || computer !== current.computer || current.done === null) return
    if (done !== current.done) askUnlessJustAnswered([workbenchOf(EnvironmentId.make(computer))])
  }, [computer, done])
}

/** Finds the steward that a screen shows, and asks it again and again while that is seen. */
export const useAssistant = ({
  active,
  environmentId,
  intervalMs,
  stays = false
}: AssistantOptions): ChosenSteward => {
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
  // Waits for the other computers too. Otherwise a screen that a link opens would stay with whichever steward answers first, and
  // the button beside the tabs would lead to another one.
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
  const snapshot = knownOf(computer?.environmentId)?.answer?.snapshot ?? null
  if (stays && computer !== null && snapshot !== null && computer.environmentId !== shown) {
    setShown(computer.environmentId)
  }
  useDatesAfterWork(computer?.environmentId, snapshot)
  const runs = snapshot?.conversationStatus === "running"
  if (runs !== isRunning) setIsRunning(runs)
  return { isBeingChosen, environmentId: computer?.environmentId ?? null, snapshot }
}
