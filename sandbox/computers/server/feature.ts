import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { ServerConfigStreamEvent } from "@quarnix/contracts/server/serverConfig"
import type { ServerLifecycleStreamEvent } from "@quarnix/contracts/server/serverLifecycle"
import type { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import * as Effect from "effect/Effect"
import * as Stream from "effect/Stream"
import type { Computer } from "../computer.ts"
import type { ComputerFeature } from "../computerFeature.ts"
import { followChanges } from "../followChanges.ts"
import { CONNECTION_HEADER } from "../socket/connections.ts"
import { ClientActivity } from "./clientActivity.ts"
import { serverConfig } from "./serverConfig.ts"
import { Settings } from "./settings.ts"

/** The whole configuration, also once the computer has a new name; after other changes the settings alone. */
const configStream = (computer: Computer, settings: Settings): Stream.Stream<ServerConfigStreamEvent> => {
  let label: string | undefined
  let told: ServerSettings | undefined
  return followChanges<ServerConfigStreamEvent>(computer.documents.onWritten, () => {
    const isNamedAnew = label !== computer.label
    const isChanged = told !== settings.now
    label = computer.label
    told = settings.now
    if (isNamedAnew) return [{ version: 1, type: "snapshot", config: serverConfig(computer, told) }]
    return isChanged ? [{ version: 1, type: "settingsUpdated", payload: { settings: told } }] : []
  })
}

const lifecycleStream = (computer: Computer): Stream.Stream<ServerLifecycleStreamEvent> => {
  const environment = computer.descriptor
  const events: ReadonlyArray<ServerLifecycleStreamEvent> = [
    {
      version: 1,
      sequence: 0,
      type: "welcome",
      payload: { environment, cwd: computer.folder, projectName: computer.label }
    },
    { version: 1, sequence: 1, type: "ready", payload: { at: computer.startedAt, environment } }
  ]
  return Stream.concat(Stream.fromArray(events), Stream.never)
}

/** What a computer says of itself, and lets clients set and report. */
export const server: ComputerFeature = {
  capabilities: {
    connectionProbe: true,
    veskoraDeviceRegister: true,
    environmentIcon: true,
    threadAutoSettlement: true,
    threadRestartContinuation: true
  },
  start: (computer) => {
    const { connections, devices, documents } = computer
    const activity = new ClientActivity()
    const settings = new Settings(documents)
    const config = () => serverConfig(computer, settings.now)
    return {
      methods: [
        {
          reads: {
            [WS_METHODS.serverGetConfig]: () => Effect.sync(config),
            [WS_METHODS.serverRefreshProviders]: () => Effect.sync(() => ({ providers: config().providers })),
            [WS_METHODS.subscribeServerConfig]: () => configStream(computer, settings),
            [WS_METHODS.subscribeServerLifecycle]: () => lifecycleStream(computer),
            [WS_METHODS.serverGetSettings]: () => Effect.sync(() => settings.now),
            [WS_METHODS.serverReportClientActivity]: (report, { headers }) =>
              Effect.sync(() => {
                const connection = connections.find(headers[CONNECTION_HEADER])
                if (connection !== undefined) activity.report(connection, report)
              }),
            [WS_METHODS.serverGetBackgroundPolicy]: () => Effect.sync(() => activity.policy()),
            [WS_METHODS.subscribeBackgroundPolicy]: () =>
              followChanges(activity.onChanged, () => [activity.policy()])
          },
          changes: {
            [WS_METHODS.serverUpdateSettings]: ({ patch }) => Effect.sync(() => settings.change(patch))
          }
        },
        { capability: "connectionProbe", reads: { [WS_METHODS.serverProbe]: () => Effect.succeed({}) } },
        {
          capability: "veskoraDeviceRegister",
          reads: {
            [WS_METHODS.veskoraRegisterDevice]: ({ device }, { headers }) =>
              Effect.sync(() => {
                const connection = connections.find(headers[CONNECTION_HEADER])
                if (connection !== undefined) devices.register(connection.session.id, device)
                return {}
              })
          }
        }
      ],
      switches: { "another-computer": "自称是另一台电脑", "agent-signed-out": "助手退出了登录" }
    }
  }
}
