import { ProviderDriverKind, ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import type { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import * as path from "node:path"
import type { Computer } from "../computer.ts"
import { AUTH } from "../httpRoutes.ts"

export const AGENT_INSTANCE = ProviderInstanceId.make("veskora")

const AGENT: Omit<ServerProvider, "checkedAt"> = {
  instanceId: AGENT_INSTANCE,
  driver: ProviderDriverKind.make("veskora"),
  displayName: "梧岚助理",
  enabled: true,
  installed: true,
  version: "1.4.0",
  status: "ready",
  auth: { status: "authenticated" },
  showInteractionModeToggle: true,
  reportsContextWindow: true,
  supportsConversationRollback: true,
  models: [
    {
      slug: "wulan-pro",
      name: "梧岚 专业版",
      shortName: "专业版",
      isCustom: false,
      isDefault: true,
      capabilities: null
    },
    { slug: "wulan-fast", name: "梧岚 快速版", shortName: "快速版", isCustom: false, capabilities: null }
  ],
  slashCommands: [],
  skills: []
}

export const serverConfig = (computer: Computer, settings: ServerSettings): ServerConfig => ({
  environment: computer.descriptor,
  auth: AUTH,
  cwd: computer.folder,
  keybindingsConfigPath: path.join(computer.folder, "keybindings.json"),
  keybindings: [],
  issues: [],
  providers: [{ ...AGENT, checkedAt: new Date().toISOString() }],
  availableEditors: [],
  observability: {
    logsDirectoryPath: path.join(computer.folder, "logs"),
    localTracingEnabled: false,
    otlpTracesEnabled: false,
    otlpMetricsEnabled: false
  },
  settings,
  ...(computer.kind.marksAndPages
    ? {
        shellResumeCompletionMarker: true,
        threadResumeCompletionMarker: true,
        threadSnapshotPagination: true
      }
    : {})
})
