import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import type {
  ModelCapabilities,
  ProviderOptionSelections
} from "@quarnix/contracts/providers/providerOptions"
import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import { entryOf } from "@quarnix/shared/entryOf"
import { modelDisplayLabel } from "./modelCatalog"
import {
  buildExplicitProviderOptionSelectionsFromDescriptors,
  getProviderOptionDescriptors
} from "./providerOptions"

/** A model that can be chosen. */
export interface ModelOption {
  readonly key: string
  readonly label: string
  /** Whose model it is, if others have the same name. */
  readonly origin?: string
  /** The provider behind a model that the agent only passes on, or "". */
  readonly subProvider: string
  readonly providerKey: string
  readonly providerLabel: string
  readonly providerDriver: string
  readonly isDefault: boolean
  readonly isLegacy: boolean
  /** Set for the current choice, if it cannot run. */
  readonly isUnavailable?: true
  readonly capabilities: ModelCapabilities | null
  readonly selection: ModelSelection
}

export interface ModelProviderGroup {
  readonly providerKey: string
  readonly providerLabel: string
  readonly models: ReadonlyArray<ModelOption>
}

/** What a computer says of its agents. */
export type ModelConfig = Pick<ServerConfig, "providers"> & {
  readonly settings: Pick<ServerConfig["settings"], "providerInstances">
}

/** Leaves out `options` if none is chosen. */
const createModelSelection = (
  instanceId: ModelSelection["instanceId"],
  model: string,
  options: ProviderOptionSelections = []
): ModelSelection => ({ instanceId, model, ...(options.length > 0 && { options }) })

export const modelSelectionKey = ({ instanceId, model }: ModelSelection): string => `${instanceId}:${model}`

/** The only agent whose models come and go with the account that it is signed in to. */
const CHANGING_DRIVER = "antigravity"

const DRIVER_NAMES: Readonly<Record<string, string>> = { codex: "Codex", claudeAgent: "Claude" }

const providerDisplayLabel = ({
  displayName,
  driver,
  instanceId
}: {
  readonly driver: string
  readonly displayName?: string | undefined
  readonly instanceId: string
}): string => displayName || (entryOf(DRIVER_NAMES, driver) ?? instanceId)

const agentOf = ({ providers, settings }: ModelConfig, { instanceId }: ModelSelection) => {
  const provider = providers.find((each) => each.instanceId === instanceId)
  const instance = entryOf(settings.providerInstances, instanceId)
  return {
    provider,
    driver: provider?.driver ?? instance?.driver,
    displayName: provider?.displayName ?? instance?.displayName
  }
}

const isSignedOut = ({ auth, enabled, installed }: ServerProvider) =>
  !enabled || !installed || auth.status === "unauthenticated"

/** Whether a turn with this model would be refused. For most agents, only the computer itself can tell. */
export const isModelSelectionUnavailable = (
  config: ModelConfig | null,
  selection: ModelSelection | null
): boolean => {
  if (config === null || selection === null) return false
  const { driver, provider } = agentOf(config, selection)
  return (
    driver === CHANGING_DRIVER &&
    (provider === undefined ||
      isSignedOut(provider) ||
      provider.availability === "unavailable" ||
      !provider.models.some(({ slug }) => slug === selection.model))
  )
}

/** Keeps those of the user's options that the model knows. */
export const normalizeSelectionOptions = (
  selection: ModelSelection,
  capabilities: ModelCapabilities | null
): ModelSelection => {
  if (capabilities === null) return selection
  const { instanceId, model, options: chosen } = selection
  const descriptors = getProviderOptionDescriptors({ caps: capabilities, selections: chosen })
  return createModelSelection(
    instanceId,
    model,
    buildExplicitProviderOptionSelectionsFromDescriptors(descriptors, chosen)
  )
}

const offeredModels = (provider: ServerProvider): ReadonlyArray<ModelOption> => {
  const { availability, displayName, driver, instanceId, models } = provider
  if (isSignedOut(provider) || (driver === CHANGING_DRIVER && availability === "unavailable")) return []
  return models.map(({ capabilities, isDefault = false, isLegacy = false, name, slug, subProvider = "" }) => {
    const selection = createModelSelection(instanceId, slug)
    return {
      key: modelSelectionKey(selection),
      label: name,
      subProvider,
      providerKey: instanceId,
      providerLabel: providerDisplayLabel({ driver, displayName, instanceId }),
      providerDriver: driver,
      isDefault,
      isLegacy,
      capabilities,
      selection
    }
  })
}

/** A choice that is not offered any more is still shown, as what it is. */
const currentModel = (config: ModelConfig, selection: ModelSelection): ModelOption => {
  const { instanceId, model } = selection
  const { displayName, driver = instanceId, provider } = agentOf(config, selection)
  const listed = provider?.models.find(({ slug }) => slug === model)
  return {
    key: modelSelectionKey(selection),
    label: listed?.name ?? model,
    subProvider: listed?.subProvider ?? "",
    providerKey: instanceId,
    providerLabel: providerDisplayLabel({ driver, displayName, instanceId }),
    providerDriver: driver,
    isDefault: false,
    isLegacy: listed?.isLegacy ?? false,
    ...(isModelSelectionUnavailable(config, selection) && { isUnavailable: true }),
    capabilities: listed?.capabilities ?? null,
    selection
  }
}

const displayLabelOf = ({ label, selection }: ModelOption) =>
  modelDisplayLabel({ slug: selection.model, name: label })

/** Two agents may offer models of one name. A lawyer has to know which of them reads her client's papers. */
const toldApart = (options: ReadonlyArray<ModelOption>): ReadonlyArray<ModelOption> => {
  const byLabel = Map.groupBy(options, displayLabelOf)
  return options.map((option) => {
    const { providerKey, providerLabel, selection, subProvider } = option
    const namesakes = byLabel.get(displayLabelOf(option))!
    if (namesakes.length === 1) return option
    const alike = namesakes.filter((each) => each.providerLabel === providerLabel)
    if (alike.length === 1) return { ...option, origin: providerLabel }
    // The firm's account and the lawyer's own may be two agents of one name.
    const isOneAgent = alike.every((each) => each.providerKey === providerKey)
    const detail = isOneAgent ? subProvider || selection.model : providerKey
    return { ...option, origin: `${providerLabel} · ${detail}` }
  })
}

const NOTHING_KNOWN: ModelConfig = { providers: [], settings: { providerInstances: {} } }

export const buildModelOptions = (
  known: ModelConfig | null,
  current: ModelSelection | null
): ReadonlyArray<ModelOption> => {
  const config = known ?? NOTHING_KNOWN
  const options = new Map(config.providers.flatMap(offeredModels).map((option) => [option.key, option]))
  if (current !== null) {
    const key = modelSelectionKey(current)
    const offered = options.get(key)
    options.set(
      key,
      offered === undefined
        ? currentModel(config, current)
        : {
            ...offered,
            selection:
              offered.providerDriver === CHANGING_DRIVER
                ? current
                : normalizeSelectionOptions(current, offered.capabilities)
          }
    )
  }
  return toldApart([...options.values()])
}

/** The chosen model among those that are offered. */
export const modelOptionOf = (
  options: ReadonlyArray<ModelOption>,
  selection: ModelSelection | null
): ModelOption | undefined =>
  selection === null ? undefined : options.find(({ key }) => key === modelSelectionKey(selection))

export const groupByProvider = (options: ReadonlyArray<ModelOption>): ReadonlyArray<ModelProviderGroup> =>
  [...Map.groupBy(options, ({ providerKey }) => providerKey)].map(([providerKey, models]) => ({
    providerKey,
    providerLabel: models[0]?.providerLabel ?? providerKey,
    models
  }))

/** The model that answers if the user has not chosen one. */
export const defaultModelOption = (options: ReadonlyArray<ModelOption>): ModelOption | undefined => {
  const available = options.filter(({ isUnavailable }) => isUnavailable !== true)
  return available.find(({ isDefault }) => isDefault) ?? available[0]
}

/** With which model a new task begins. */
export const resolveNewTaskModelSelection = ({
  draftSelection,
  projectDefaultSelection,
  stickySelection,
  modelOptions
}: {
  readonly draftSelection?: ModelSelection | null | undefined
  readonly projectDefaultSelection?: ModelSelection | null | undefined
  /** The model that was chosen last. */
  readonly stickySelection?: ModelSelection | null | undefined
  readonly modelOptions: ReadonlyArray<ModelOption>
}): ModelSelection | null =>
  draftSelection ??
  projectDefaultSelection ??
  stickySelection ??
  defaultModelOption(modelOptions)?.selection ??
  null
