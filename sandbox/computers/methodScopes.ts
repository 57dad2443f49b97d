import type { AuthEnvironmentScope } from "@quarnix/contracts/environment/authorization"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"

/** What only looks. A method that is missing here counts as one that changes something. */
const READING: ReadonlySet<string> = new Set([
  ORCHESTRATION_WS_METHODS.getTurnDiff,
  ORCHESTRATION_WS_METHODS.getFullThreadDiff,
  ORCHESTRATION_WS_METHODS.searchThreads,
  ORCHESTRATION_WS_METHODS.getArchivedShellSnapshot,
  ORCHESTRATION_WS_METHODS.subscribeShell,
  ORCHESTRATION_WS_METHODS.subscribeThread,
  WS_METHODS.serverProbe,
  WS_METHODS.serverGetConfig,
  WS_METHODS.serverGetSettings,
  WS_METHODS.subscribeServerConfig,
  WS_METHODS.subscribeServerLifecycle,
  WS_METHODS.serverReportClientActivity,
  WS_METHODS.serverGetBackgroundPolicy,
  WS_METHODS.subscribeBackgroundPolicy,
  WS_METHODS.projectsList,
  WS_METHODS.projectsListEntries,
  WS_METHODS.projectsReadFile,
  WS_METHODS.projectsSearchContents,
  WS_METHODS.projectsSearchEntries,
  WS_METHODS.assetsCreateUrl,
  WS_METHODS.veskoraRegisterDevice
])

export const scopeOf = (method: string): AuthEnvironmentScope =>
  READING.has(method) ? "orchestration:read" : "orchestration:operate"
