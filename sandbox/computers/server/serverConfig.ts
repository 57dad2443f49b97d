import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import type { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import * as path from "node:path"
import { AGENT, modelsOf } from "../agent/agentProvider.ts"
import type { Computer } from "../computer.ts"
import { AUTH } from "../httpRoutes.ts"

export const serverConfig = (computer: Computer, settings: ServerSettings): ServerConfig => ({
  environment: computer.descriptor,
  auth: AUTH,
  cwd: computer.folder,
  keybindingsConfigPath: path.join(computer.folder, "keybindings.json"),
  keybindings: [],
  issues: [],
  providers: [
    {
      ...AGENT,
      ...(computer.faults.isOn("agent-signed-out") && { auth: { status: "unauthenticated" } as const }),
      models: modelsOf(computer.kind.models),
      checkedAt: new Date().toISOString()
    }
  ],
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
