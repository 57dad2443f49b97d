import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type * as Duration from "effect/Duration"
import { LONG_WORK_LIMIT, type RequestMethod } from "../../rpc/environmentRpc.ts"
import type { AtomCommandScheduler, CommandConcurrency } from "../commandScheduler.ts"
import {
  type ConnectionRuntime,
  createEnvironmentCommand,
  createEnvironmentRpcCommand,
  environmentRpcKey
} from "../environmentCells.ts"
import { refreshServerConfig } from "./serverConfigState.ts"

interface OfEnvironment {
  readonly environmentId: EnvironmentId
}

/** A server is changed by one call at a time, in the order of the calls. */
export const SERVER_CHANGES = {
  mode: "serial",
  key: ({ environmentId }: OfEnvironment) => environmentId
} as const satisfies CommandConcurrency<OfEnvironment>

const ONCE_PER_ENVIRONMENT = {
  mode: "singleFlight",
  key: ({ environmentId }: OfEnvironment) => environmentId
} as const

/** A call with the same input as a running one shares its answer. Another provider is another input. */
const ONCE_PER_INPUT = { mode: "singleFlight", key: environmentRpcKey } as const

/** What can be asked of a computer's server. `serverChanges` is the queue of all that changes it. */
export const createServerCommands = <R, ER>(
  runtime: ConnectionRuntime<R, ER>,
  serverChanges: AtomCommandScheduler
) => {
  const plain = <Method extends RequestMethod>(name: string, tag: Method) =>
    createEnvironmentRpcCommand(runtime, { label: `environment-data:${name}`, tag })
  const oncePerInput = <Method extends RequestMethod>(name: string, tag: Method) =>
    createEnvironmentRpcCommand(runtime, {
      label: `environment-data:${name}`,
      tag,
      concurrency: ONCE_PER_INPUT
    })
  const oncePerEnvironment = <Method extends RequestMethod>(name: string, tag: Method) =>
    createEnvironmentRpcCommand(runtime, {
      label: `environment-data:${name}`,
      tag,
      concurrency: ONCE_PER_ENVIRONMENT
    })
  const change = <Method extends RequestMethod>(name: string, tag: Method, limit?: Duration.Input) =>
    createEnvironmentRpcCommand(runtime, {
      label: `environment-data:${name}`,
      tag,
      scheduler: serverChanges,
      concurrency: SERVER_CHANGES,
      limit
    })

  return {
    startProviderAuth: oncePerInput("provider:auth-start", WS_METHODS.providerAuthStart),
    completeProviderAuth: plain("provider:auth-complete", WS_METHODS.providerAuthComplete),
    cancelProviderAuth: plain("provider:auth-cancel", WS_METHODS.providerAuthCancel),
    logoutProviderAuth: plain("provider:auth-logout", WS_METHODS.providerAuthLogout),
    startProviderInstall: oncePerInput("provider:install-start", WS_METHODS.providerInstallStart),
    cancelProviderInstall: plain("provider:install-cancel", WS_METHODS.providerInstallCancel),
    removeProviderInstallation: plain("provider:install-remove", WS_METHODS.providerInstallRemove),
    consumeResetCredit: oncePerInput("server:consume-reset-credit", WS_METHODS.providerConsumeResetCredit),
    refreshServerConfig: createEnvironmentCommand(runtime, {
      label: "environment-data:server:refresh-config",
      concurrency: ONCE_PER_ENVIRONMENT,
      execute: () => refreshServerConfig
    }),
    refreshProviders: createEnvironmentRpcCommand(runtime, {
      label: "environment-data:server:refresh-providers",
      tag: WS_METHODS.serverRefreshProviders,
      concurrency: {
        mode: "singleFlight",
        // The key does not depend on the order of the fields, nor on whether a default is given or left out.
        key: ({ environmentId, input }) =>
          JSON.stringify([
            environmentId,
            input.instanceId ?? null,
            input.cwd ?? null,
            input.refreshModels ?? false
          ])
      }
    }),
    updateProvider: change("server:update-provider", WS_METHODS.serverUpdateProvider, LONG_WORK_LIMIT),
    upsertKeybinding: change("server:upsert-keybinding", WS_METHODS.serverUpsertKeybinding),
    removeKeybinding: change("server:remove-keybinding", WS_METHODS.serverRemoveKeybinding),
    updateSettings: change("server:update-settings", WS_METHODS.serverUpdateSettings),
    signalProcess: plain("server:signal-process", WS_METHODS.serverSignalProcess),
    refreshUsageRates: oncePerEnvironment("server:refresh-usage-rates", WS_METHODS.serverRefreshUsageRates),
    retryResourceTelemetry: oncePerEnvironment(
      "server:retry-resource-telemetry",
      WS_METHODS.serverRetryResourceTelemetry
    )
  }
}
