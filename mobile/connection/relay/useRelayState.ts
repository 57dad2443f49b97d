import { useAtomValue } from "@effect/atom-react/Hooks"
import { type RelayCloseReason, relayCloseReasonAtom } from "@quarnix/client-runtime/relay/closeReasons"
import type { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { relayPairingsAtom } from "../../persistence/relayPairings"
import { useCell } from "../useCell"

/** Why the computer's last connection over the relay ended. Null while it has not. */
export const useRelayCloseReason = (environmentId: EnvironmentId | null): RelayCloseReason | null =>
  useCell(environmentId === null ? null : relayCloseReasonAtom(environmentId))

const listAtom = Atom.make((get) => [...(get(relayPairingsAtom)?.values() ?? [])])

/** The computers that are reached over the relay. */
export const useRelayPairingMetadata = (): ReadonlyArray<RelayPairingMetadata> => useAtomValue(listAtom)
