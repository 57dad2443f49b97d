import { ProviderDriverKind, ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import type { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import * as path from "node:path"
import type { Computer } from "../computer.ts"
import { AUTH } from "../httpRoutes.ts"

export const AGENT_INSTANCE = ProviderInstanceId.make("veskora")

const skill = (name: string, displayName: string, shortDescription: string) => ({
  name,
  displayName,
  shortDescription,
  path: `/skills/${name}`,
  enabled: true
})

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
      capabilities: {
        optionDescriptors: [
          {
            id: "effort",
            label: "思考强度",
            type: "select",
            options: [
              { id: "low", label: "快一些" },
              { id: "medium", label: "适中", isDefault: true },
              { id: "high", label: "想透些" }
            ]
          },
          { id: "webSearch", label: "联网检索", type: "boolean", currentValue: true }
        ]
      }
    },
    { slug: "wulan-fast", name: "梧岚 快速版", shortName: "快速版", isCustom: false, capabilities: null }
  ],
  slashCommands: [],
  skills: [
    skill("contract-review", "合同审查", "逐条核对合同，列出风险和改法"),
    skill("case-search", "类案检索", "找同一法院近三年的类似判决")
  ]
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
