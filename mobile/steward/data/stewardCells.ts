import { useAtomValue } from "@effect/atom-react/Hooks"
import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { caseListAtom } from "../../docket/caseListAtom"
import { assistantActionPolicy } from "../rules/cardActions"
import { assistantAtom } from "./assistantAtom"
import { assistantComputersAtom } from "./assistantComputers"

// What a steward's screen shows, for each computer. Each part of the screen reads only the cells that it needs, and is drawn
// again only when these change.

/** Cells that tell their readers only of values that have really changed. */
const stewardFamily = <A>(label: string, read: (get: Atom.AtomContext, environmentId: string) => A) =>
  Atom.family((environmentId: string) =>
    Atom.make((get): A => reuseUnchanged(Option.getOrNull(get.self<A>()), read(get, environmentId))).pipe(
      Atom.withLabel(`mobile:steward-${label}:${environmentId}`)
    )
  )

const computerOf = (get: Atom.AtomContext, id: string) =>
  get(assistantComputersAtom).find(({ environmentId }) => environmentId === id)

/** The steward's last answer, with the lawyer's later decisions applied. Null until there is an answer. */
export const stewardSnapshotAtom = stewardFamily(
  "snapshot",
  (get, environmentId) => get(assistantAtom(environmentId)).answer?.snapshot ?? null
)

/** One part of the snapshot. Its readers are not drawn again when other parts change. */
export const useSaid = <Name extends keyof VeskoraAssistantSnapshot>(
  environmentId: string,
  name: Name
): VeskoraAssistantSnapshot[Name] | undefined =>
  useAtomValue(stewardSnapshotAtom(environmentId), (snapshot) => snapshot?.[name])

const NOBODY: ReadonlyArray<string> = []

/** The cards and messages whose decision or text waits until the computer can be reached. */
export const queuedIdsAtom = stewardFamily(
  "queued",
  (get, environmentId) => get(assistantAtom(environmentId)).answer?.queuedIds ?? NOBODY
)

/** Whether the steward's computer can be reached, and what it can do. */
export const stewardReachAtom = stewardFamily("reach", (get, environmentId) => {
  const {
    canFetch: reachable = false,
    isComing = false,
    label = "电脑",
    offlineSync = false,
    v2 = false
  } = computerOf(get, environmentId) ?? {}
  return {
    /** The computer's name. */
    label,
    reachable,
    /** True while the computer is connecting. */
    isComing,
    /** True if decisions and messages are accepted while the computer is away. */
    offlineSync,
    /**
     * True if the steward can be talked to. Also true while the computer is away: its version is unknown then, and no screen may
     * say that it is too old.
     */
    v2: v2 || offlineSync || !reachable
  }
})

/** What the computer allows to be decided from a phone. */
export const stewardPolicyAtom = stewardFamily("policy", (get, environmentId) => {
  const { actions = false, offlineSync = false } = computerOf(get, environmentId) ?? {}
  return assistantActionPolicy(get(stewardSnapshotAtom(environmentId)), actions || offlineSync)
})

/**
 * Why the screen may be out of date or empty: "away" while the computer can't be reached, "failing" while it is there
 * but could not answer. Null: neither.
 */
export const stewardSilenceAtom = stewardFamily("silence", (get, environmentId) => {
  const { isComing, reachable } = get(stewardReachAtom(environmentId))
  if (reachable) return get(assistantAtom(environmentId)).error === null ? null : "failing"
  return isComing ? null : "away"
})

/** Whether the screen shows something that may be out of date. */
export const isStewardStaleAtom = stewardFamily(
  "stale",
  (get, environmentId) =>
    get(stewardSilenceAtom(environmentId)) !== null && get(stewardSnapshotAtom(environmentId)) !== null
)

/** The cause of action of each case, by the case's id. */
export const causesAtom = stewardFamily(
  "causes",
  (get, environmentId): Readonly<Record<string, string | null>> => {
    const { answer } = get(caseListAtom({ environmentId: EnvironmentId.make(environmentId), input: {} }))
    const cases = answer?.cases ?? []
    return Object.fromEntries(cases.map(({ causeOfAction, projectId }) => [projectId, causeOfAction]))
  }
)
