import type {
  VeskoraAssistantCard,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import * as Atom from "effect/reactivity/Atom"
import { parseAssistantTime } from "../rules/assistantTime"
import { applyDecidedCard } from "./applyDecidedCard"

/** A sleeping phone's timers stand still, so that the clock is looked at at least this often. */
const LOOK_MS = 60_000
/** Past the moment itself, so that it has come however coarse the timer is. */
const AFTER_MS = 50

/** Whether that moment has come, in milliseconds since the epoch. Readers are told when it comes. */
const hasComeAtom = Atom.family((moment: number) =>
  Atom.make((get): boolean => {
    const left = moment - Date.now()
    if (left <= 0) return true
    const timer = setTimeout(() => get.refreshSelf(), Math.min(left + AFTER_MS, LOOK_MS))
    get.addFinalizer(() => clearTimeout(timer))
    return false
  })
)

const wakesAt = ({ snoozedUntil }: VeskoraAssistantCard): number | undefined =>
  parseAssistantTime(snoozedUntil)?.getTime()

/**
 * What was put off waits again once its time has come, also while its computer sleeps. What the computer makes of that comes
 * with its next answer.
 */
export const withWokenCards = (
  get: Atom.AtomContext,
  snapshot: VeskoraAssistantSnapshot
): VeskoraAssistantSnapshot => {
  const woken = (snapshot.snoozed ?? []).filter((card) => {
    const moment = wakesAt(card)
    return moment !== undefined && get(hasComeAtom(moment))
  })
  return woken.reduce((all, card) => applyDecidedCard(all, { ...card, status: "pending" }), snapshot)
}
