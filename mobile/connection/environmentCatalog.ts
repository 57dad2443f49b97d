import { useAtomValue } from "@effect/atom-react/Hooks"
import type { PreparedConnection } from "@quarnix/client-runtime/connection/preparedConnection"
import { createEnvironmentCatalogAtoms } from "@quarnix/client-runtime/state/environmentCatalogAtoms"
import { createEnvironmentSessionAtoms } from "@quarnix/client-runtime/state/environmentSessionAtoms"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"
import { useCell } from "./useCell"

/** The paired computers, how each is connected, and what adds and removes them. */
export const environmentCatalog = createEnvironmentCatalogAtoms(connectionAtomRuntime)

/** What the present session of each computer knows. */
export const environmentSession = createEnvironmentSessionAtoms(connectionAtomRuntime)

/** Where a computer is reached right now. Null while it is not. */
export const usePreparedConnection = (environmentId: EnvironmentId | null): PreparedConnection | null =>
  useCell(environmentId === null ? null : environmentSession.preparedConnectionValueAtom(environmentId))

/** Whether the phone itself has no network. Nobody knows then which computers are on. */
export const useIsPhoneOffline = (): boolean =>
  useAtomValue(environmentCatalog.networkStatusValueAtom) === "offline"
