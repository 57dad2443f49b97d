import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import type { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import type { ServerSettingsPatch } from "@quarnix/contracts/settings/settingsPatches"
import * as Equal from "effect/Equal"
import * as Struct from "effect/Struct"
import { entryOf } from "../entryOf.ts"
import { isModelSelectionProviderEnabled } from "./resolvedServerSettings.ts"

// Each computer has settings of its own. These few the app keeps equal on all of them, as far as each can follow.

const SHARED_SERVER_SETTING_KEYS = [
  "continueThreadsAfterServerUpdate",
  "sidebarAutoSettleAfterDays",
  "sidebarAutoSettleOnMerge",
  "newWorktreesStartFromOrigin",
  "sourceControlWritingStyle",
  "textGenerationModelSelection"
] as const satisfies ReadonlyArray<keyof ServerSettings>

type SharedKey = (typeof SHARED_SERVER_SETTING_KEYS)[number]
export type SharedServerPatch = Pick<ServerSettingsPatch, SharedKey>

type Capabilities = ExecutionEnvironmentCapabilities | undefined

export const splitSharedServerPatch = (
  patch: ServerSettingsPatch
): { readonly sharedPatch: SharedServerPatch; readonly localPatch: Omit<ServerSettingsPatch, SharedKey> } => {
  const shared: ReadonlySet<string> = new Set(SHARED_SERVER_SETTING_KEYS)
  const entries = Object.entries(patch)
  return {
    sharedPatch: Object.fromEntries(entries.filter(([key]) => shared.has(key))),
    localPatch: Object.fromEntries(entries.filter(([key]) => !shared.has(key)))
  }
}

/** An instance that is not configured is the default one of a driver, and has the driver's name. */
const driverOf = (settings: ServerSettings | undefined, instanceId: string): string =>
  (settings && entryOf(settings.providerInstances, instanceId))?.driver ?? instanceId

/** Whether another computer can use the same model. Its provider of that name may be another one, or switched off. */
const canFollowModel = (
  change: NonNullable<SharedServerPatch["textGenerationModelSelection"]>,
  target: ServerSettings | undefined,
  source: ServerSettings | undefined
): boolean => {
  if (target === undefined) return false
  const instanceId = change.instanceId ?? source?.textGenerationModelSelection.instanceId
  if (instanceId !== undefined && driverOf(source, instanceId) !== driverOf(target, instanceId)) return false
  return isModelSelectionProviderEnabled(target, { ...target.textGenerationModelSelection, ...change })
}

/** The part of a change that a computer with the settings `target` can follow. Its values come from `source`. */
export const filterSharedServerPatch = <Patch extends SharedServerPatch>(
  patch: Patch,
  capabilities: Capabilities,
  target: ServerSettings | undefined,
  source: ServerSettings | undefined = target,
  force = false
): Partial<Patch> => {
  const model = patch.textGenerationModelSelection
  const dropped: Array<SharedKey> = []
  if (!force && model !== undefined && !canFollowModel(model, target, source)) {
    dropped.push("textGenerationModelSelection")
  }
  if (capabilities?.threadRestartContinuation !== true) dropped.push("continueThreadsAfterServerUpdate")
  return Struct.omit(patch, dropped) as Partial<Patch>
}

/** The settings that a computer can hand to others. */
export const pickSharedServerSettings = (
  settings: ServerSettings,
  capabilities: Capabilities
): Partial<Pick<ServerSettings, SharedKey>> =>
  filterSharedServerPatch(Struct.pick(settings, SHARED_SERVER_SETTING_KEYS), capabilities, settings)

export const supportsSharedSettingsSync = ({
  connection,
  serverConfig
}: {
  readonly connection: { readonly phase: string }
  readonly serverConfig: Pick<ServerConfig, "environment"> | null
}): boolean =>
  connection.phase === "connected" &&
  serverConfig !== null &&
  serverConfig.environment.capabilities.threadAutoSettlement === true

interface SharedSettingsMismatch {
  readonly environmentId: EnvironmentId
  readonly label: string
}

export interface ComparedComputer extends SharedSettingsMismatch {
  readonly syncEligible: boolean
  readonly settings: ServerSettings | null
  readonly capabilities: Capabilities
}

/** A computer that is told "no options" stores none: both are the same. */
const comparable = ({ textGenerationModelSelection: model, ...patch }: SharedServerPatch) =>
  model === undefined
    ? patch
    : {
        ...patch,
        textGenerationModelSelection: { ...Struct.omit(model, ["options"]), options: model.options ?? [] }
      }

/**
 * The computers whose shared settings differ from the primary one's. Compares only what those computers can take over: any
 * other difference would be reported for ever.
 */
export const findSharedSettingsMismatches = ({
  environments,
  primaryCapabilities,
  primaryEnvironmentId,
  primarySettings
}: {
  readonly primaryEnvironmentId: EnvironmentId | null
  readonly primarySettings: ServerSettings | null
  readonly primaryCapabilities: Capabilities
  readonly environments: ReadonlyArray<ComparedComputer>
}): ReadonlyArray<SharedSettingsMismatch> => {
  if (primaryEnvironmentId === null || primarySettings === null) return []
  const shared = pickSharedServerSettings(primarySettings, primaryCapabilities)
  const differs = ({ capabilities, environmentId, settings, syncEligible }: ComparedComputer): boolean => {
    if (environmentId === primaryEnvironmentId || !syncEligible || settings === null) return false
    const expected = filterSharedServerPatch(shared, capabilities, settings, primarySettings)
    const own = pickSharedServerSettings(settings, capabilities)
    const actual = filterSharedServerPatch(own, primaryCapabilities, settings)
    const compared =
      expected.textGenerationModelSelection === undefined
        ? Struct.omit(actual, ["textGenerationModelSelection"])
        : actual
    return !Equal.equals(comparable(expected), comparable(compared))
  }
  return environments.filter(differs).map(({ environmentId, label }) => ({ environmentId, label }))
}
