import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { appAtomRegistry } from "../state/appAtomRegistry.ts"
import type { RelayCloseEvent } from "./relayTransport.ts"

// Why the connections over the relay ended, and which computers another phone has taken over. A connection that is late
// with its end must not speak for the one that took its place: each has a number, and only the newest is heard.

export interface RelayCloseReason {
  readonly code: number
  readonly reason: string
  /** Milliseconds since the epoch. */
  readonly closedAt: number
}

interface Ending {
  readonly closeReason?: RelayCloseReason
  readonly isReplaced?: boolean
}

const endingsAtom = Atom.make<ReadonlyMap<EnvironmentId, Ending>>(new Map()).pipe(
  Atom.keepAlive,
  Atom.withLabel("relay-endings")
)

const endingOf = (environmentId: EnvironmentId): Ending =>
  appAtomRegistry.get(endingsAtom).get(environmentId) ?? {}

const change = (environmentId: EnvironmentId, ending: Ending): void =>
  appAtomRegistry.set(endingsAtom, new Map(appAtomRegistry.get(endingsAtom)).set(environmentId, ending))

let generations = 0
const newest = new Map<EnvironmentId, number>()

/** The number of a connection that begins. */
export const registerRelayAdapter = (environmentId: EnvironmentId): number => {
  newest.set(environmentId, ++generations)
  return generations
}

const isNewest = (environmentId: EnvironmentId, generation: number) =>
  newest.get(environmentId) === generation

/** The code and reason for a connection that ended without giving any. */
export const UNEXPLAINED = { code: 1006, reason: "relay session lost" }

export const setRelayCloseReason = (
  environmentId: EnvironmentId,
  generation: number,
  { code = UNEXPLAINED.code, reason }: RelayCloseEvent,
  closedAt = Date.now()
): void => {
  if (!isNewest(environmentId, generation)) return
  const closeReason = { code, reason: reason || UNEXPLAINED.reason, closedAt }
  change(environmentId, { ...endingOf(environmentId), closeReason })
}

export const clearRelayCloseReason = (environmentId: EnvironmentId, generation: number): void => {
  const { closeReason, ...others } = endingOf(environmentId)
  if (isNewest(environmentId, generation) && closeReason !== undefined) change(environmentId, others)
}

/** How the computer's newest connection over the relay ended. Null while it has not. */
export const relayCloseReasonAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get) => get(endingsAtom).get(environmentId)?.closeReason ?? null)
)

/** Notes that another phone has the computer. The mark stays until the user asks for the computer back. */
export const markRelayReplaced = (environmentId: EnvironmentId, generation: number): void => {
  if (isNewest(environmentId, generation))
    change(environmentId, { ...endingOf(environmentId), isReplaced: true })
}

export const isRelayReplaced = (environmentId: EnvironmentId): boolean =>
  endingOf(environmentId).isReplaced === true

export const clearRelayReplaced = (environmentId: EnvironmentId): void => {
  const { isReplaced, ...others } = endingOf(environmentId)
  if (isReplaced !== undefined) change(environmentId, others)
}
