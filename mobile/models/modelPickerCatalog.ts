import { textFinder } from "@quarnix/shared/textFinder"
import { modelDescription, modelDisplayLabel } from "./modelCatalog"
import type { ModelOption, ModelProviderGroup } from "./modelSelection"

/** Agents whose list of models is open at first. */
const DEFAULT_EXPANDED_PROVIDER_DRIVERS: ReadonlySet<string> = new Set([
  "claudeAgent",
  "veskora",
  "codex",
  "antigravity"
])

export interface ModelPickerProviderSection {
  readonly key: string
  readonly driver: string
  readonly label: string
  readonly collapsible: boolean
  readonly collapsed: boolean
  readonly modelCount: number
  /** Empty while the section is collapsed. */
  readonly models: ReadonlyArray<ModelOption>
}

export type ModelPickerCatalogRow =
  | { readonly kind: "provider"; readonly key: string; readonly section: ModelPickerProviderSection }
  | {
      readonly kind: "model"
      readonly key: string
      readonly option: ModelOption
      readonly isFirst: boolean
      readonly isLast: boolean
    }

const namedModel = ({ label, selection }: ModelOption) => ({ slug: selection.model, name: label })

/** How people read a model's name, and what it is good for. */
export const modelTexts = (option: ModelOption) => ({
  label: modelDisplayLabel(namedModel(option)),
  description: modelDescription(namedModel(option))
})

const modelMatchesCatalogQuery = (
  option: ModelOption,
  providerLabel: string,
  finds: (text: string) => boolean
): boolean => {
  const { description, label } = modelTexts(option)
  return [label, description, option.selection.model, providerLabel].some(finds)
}

export interface ModelPickerCatalogInput {
  readonly providerGroups: ReadonlyArray<ModelProviderGroup>
  readonly searchQuery: string
  /** Agents that the user has opened or closed against the default. */
  readonly providerExpansionOverrides: ReadonlySet<string>
  /** The key of the model that is in use. */
  readonly appliedKey: string | null
  /** The key of the model that is marked, where a choice first has to be confirmed. */
  readonly displayedKey?: string | null
  readonly showLegacy?: boolean
}

export const buildModelPickerCatalog = ({
  appliedKey,
  displayedKey = appliedKey,
  providerExpansionOverrides,
  providerGroups,
  searchQuery,
  showLegacy = false
}: ModelPickerCatalogInput): ReadonlyArray<ModelPickerCatalogRow> => {
  const finds = textFinder(searchQuery)
  const found = providerGroups
    .map((group) => ({
      ...group,
      shown: group.models.filter(
        (option) =>
          (showLegacy || !option.isLegacy || option.key === displayedKey) &&
          modelMatchesCatalogQuery(option, group.providerLabel, finds)
      )
    }))
    .filter(({ shown }) => shown.length > 0)
  const hasSections = found.length > 1

  return found.flatMap(
    ({ models, providerKey, providerLabel, shown }): ReadonlyArray<ModelPickerCatalogRow> => {
      const driver = models[0]?.providerDriver ?? providerKey
      const isOpenAtFirst =
        DEFAULT_EXPANDED_PROVIDER_DRIVERS.has(driver) || models.some(({ key }) => key === appliedKey)
      const collapsible = hasSections && searchQuery.trim() === ""
      const collapsed = collapsible && isOpenAtFirst === providerExpansionOverrides.has(providerKey)
      const section: ModelPickerProviderSection = {
        key: providerKey,
        driver,
        label: providerLabel,
        collapsible,
        collapsed,
        modelCount: shown.length,
        models: collapsed ? [] : shown
      }
      return [
        ...(hasSections ? [{ kind: "provider", key: `provider:${providerKey}`, section } as const] : []),
        ...section.models.map(
          (option, index) =>
            ({
              kind: "model",
              key: `model:${option.key}`,
              option,
              isFirst: index === 0,
              isLast: index === section.models.length - 1
            }) as const
        )
      ]
    }
  )
}
