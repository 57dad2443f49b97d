import { useAtomValue } from "@effect/atom-react/Hooks"
import type { PreparedConnection } from "@quarnix/client-runtime/connection/preparedConnection"
import { createEnvironmentCatalogAtoms } from "@quarnix/client-runtime/state/environmentCatalogAtoms"
import { createEnvironmentSessionAtoms } from "@quarnix/client-runtime/state/environmentSessionAtoms"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

/** The paired computers, how each is connected, and what adds and removes them. */
export const environmentCatalog = createEnvironmentCatalogAtoms(connectionAtomRuntime)

/** What the present session of each computer knows. */
export const environmentSession = createEnvironmentSessionAtoms(connectionAtomRuntime)

const noPreparedConnectionAtom = Atom.make((): PreparedConnection | null => null).pipe(
  Atom.withLabel("mobile-prepared-connection:empty")
)

/** Where a computer is reached right now. Null while it is not. */
export const usePreparedConnection = (environmentId: EnvironmentId | null): PreparedConnection | null =>
  useAtomValue(
    environmentId === null
      ? noPreparedConnectionAtom
      : environmentSession.preparedConnectionValueAtom(environmentId)
  )
