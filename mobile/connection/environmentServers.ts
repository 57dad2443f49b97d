import { useAtomValue } from "@effect/atom-react/Hooks"
import {
  createEnvironmentServerConfigsAtom,
  createServerEnvironmentAtoms
} from "@quarnix/client-runtime/state/server/serverAtoms"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import { environmentCatalog, environmentSession } from "./environmentCatalog"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

/** What each computer's server says of itself, and all that can be asked of it. */
export const serverEnvironment = createServerEnvironmentAtoms(connectionAtomRuntime, {
  initialConfigValueAtom: environmentSession.initialConfigValueAtom
})

export const environmentServerConfigsAtom = createEnvironmentServerConfigsAtom({
  catalogValueAtom: environmentCatalog.catalogValueAtom,
  serverConfigValueAtom: serverEnvironment.configValueAtom
})

export const useEnvironmentServerConfig = (environmentId: EnvironmentId | null): ServerConfig | null =>
  useAtomValue(serverEnvironment.configValueAtom(environmentId))

export const useServerConfigs = (): ReadonlyMap<EnvironmentId, ServerConfig> =>
  useAtomValue(environmentServerConfigsAtom)
