import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import type { BackgroundActivitySettings } from "@quarnix/contracts/settings/backgroundActivitySettings"
import type { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import type { ServerSettingsPatch } from "@quarnix/contracts/settings/settingsPatches"
import { type Entries, isRecord, keepWithheldSecrets } from "@quarnix/contracts/settings/withheldSecrets"
import * as Struct from "effect/Struct"
import {
  getBackgroundActivityBaseProfile,
  normalizeBackgroundActivitySettings,
  normalizeServerBackgroundActivitySettings,
  resolveBackgroundActivitySettings
} from "./backgroundActivityPresets.ts"

const mergedEntries = (
  base: Entries,
  patch: Entries,
  merge: (key: string, old: unknown, change: unknown) => unknown
): Entries => {
  const merged = new Map(Object.entries(base))
  for (const [key, change] of Object.entries(patch)) {
    if (change !== undefined) merged.set(key, merge(key, merged.get(key), change))
  }
  return Object.fromEntries(merged)
}

/** Records are changed entry by entry, all the way down. Everything else is replaced, by null too. */
const deepMerge = (base: unknown, patch: unknown): unknown =>
  isRecord(base) && isRecord(patch)
    ? mergedEntries(base, patch, (_, old, change) => deepMerge(old, change))
    : patch

/** Maps whose entries belong to the user: an entry that the patch sets to null is removed. */
const WITH_REMOVABLE_ENTRIES: ReadonlySet<string> = new Set([
  "projectAgentBrowserAccessOverrides",
  "projectAutoPullOverrides",
  "usageLimitSources",
  "usagePriceOverrides"
])

/** Settings that a patch replaces as a whole, in place of merging them with what was there. */
const REPLACED_WHOLE: ReadonlySet<string> = new Set([
  "providerInstances",
  "defaultModelSelection",
  "sourceControlWriterModelSelection"
])

const changedValue = (key: string, old: unknown, change: unknown): unknown => {
  if (REPLACED_WHOLE.has(key) || !isRecord(old) || !isRecord(change)) return change
  if (WITH_REMOVABLE_ENTRIES.has(key)) {
    const entries = Object.entries(mergedEntries(old, change, (_key, _old, entry) => entry))
    return Object.fromEntries(entries.filter(([, entry]) => entry !== null))
  }
  // Here null is a value, which says that the case has no scripts. Without an entry it has the scripts of all cases.
  if (key === "projectScriptOverrides") return { ...old, ...change }
  return deepMerge(old, change)
}

const changedBackgroundActivity = (
  current: BackgroundActivitySettings,
  {
    automaticGitFetchInterval,
    backgroundActivity,
    backgroundActivityProfile,
    providerHealthRefreshInterval
  }: ServerSettingsPatch
): BackgroundActivitySettings => {
  if (backgroundActivity !== undefined) return { ...current, ...backgroundActivity }
  // Older clients know only the fields beside the record.
  const overrides = {
    ...(automaticGitFetchInterval && { automaticGitFetchInterval }),
    ...(providerHealthRefreshInterval && { providerHealthRefreshInterval })
  }
  const changesValues = Object.keys(overrides).length > 0
  if (backgroundActivityProfile !== undefined) {
    return changesValues
      ? { schemaVersion: 1, profile: "custom", baseProfile: backgroundActivityProfile, overrides }
      : { schemaVersion: 1, profile: backgroundActivityProfile, overrides }
  }
  if (!changesValues) return current
  return {
    schemaVersion: 1,
    profile: "custom",
    baseProfile: getBackgroundActivityBaseProfile(current),
    overrides: { ...(current.profile === "custom" && current.overrides), ...overrides }
  }
}

type ModelOptions = ModelSelection["options"]

const changedOptions = (current: ModelOptions = [], change: ModelOptions): ModelOptions => {
  if (change === undefined) return current
  if (change.length === 0) return []
  const values = new Map([...current, ...change].map(({ id, value }) => [id, value]))
  return Array.from(values, ([id, value]) => ({ id, value }))
}

/** Options belong to a model: another one begins without them. */
const changedModel = (
  current: ModelSelection,
  change: NonNullable<ServerSettingsPatch["textGenerationModelSelection"]>
): ModelSelection => {
  const { instanceId = current.instanceId, model = current.model } = change
  const isSameModel = change.instanceId === undefined && change.model === undefined
  const options = isSameModel ? changedOptions(current.options, change.options) : change.options
  return { instanceId, model, ...(options !== undefined && options.length > 0 && { options }) }
}

/** The whole document after a change. A credential that comes back withheld keeps its value. */
export const applyServerSettingsPatch = (
  current: ServerSettings,
  patch: ServerSettingsPatch
): ServerSettings => {
  const { textGenerationModelSelection: model } = patch
  const backgroundActivity = normalizeBackgroundActivitySettings(
    changedBackgroundActivity(normalizeServerBackgroundActivitySettings(current), patch)
  )
  const { automaticGitFetchInterval, profile, providerHealthRefreshInterval } =
    resolveBackgroundActivitySettings(backgroundActivity)
  const plain = Struct.omit(patch, ["backgroundActivity", "textGenerationModelSelection"])
  const next = {
    ...(mergedEntries(current, plain, changedValue) as ServerSettings),
    ...(model && { textGenerationModelSelection: changedModel(current.textGenerationModelSelection, model) }),
    backgroundActivity,
    automaticGitFetchInterval,
    providerHealthRefreshInterval,
    backgroundActivityProfile: profile
  }
  return keepWithheldSecrets(next, current)
}
