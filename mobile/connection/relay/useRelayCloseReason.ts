import { type RelayCloseReason, relayCloseReasonAtom } from "@quarnix/client-runtime/relay/closeReasons"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useCell } from "../useCell"

/** Why the computer's last connection over the relay ended. Null while it has not. */
export const useRelayCloseReason = (environmentId: EnvironmentId | null): RelayCloseReason | null =>
  useCell(environmentId === null ? null : relayCloseReasonAtom(environmentId))
