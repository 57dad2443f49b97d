import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import { useEffect, useState } from "react"
import { useWindowDimensions, View } from "react-native"
import { useIsUnderWay } from "../connection/underWay"
import { tick } from "../platform/screen/tick"
import { ComposerBottomSheet } from "../theme/overlays/ComposerBottomSheet"
import { LinkRow } from "../theme/views/rows/LinkRow"
import { RowGroup } from "../theme/views/rows/RowGroup"
import { selectCommonModels } from "./modelCatalog"
import { modelRefreshName, refreshModelCatalog } from "./modelCatalogRefresh"
import { ModelPickerList, ModelSearchField } from "./ModelPickerList"
import { ModelRow } from "./ModelRow"
import { type ModelOption, type ModelProviderGroup, modelSelectionKey } from "./modelSelection"
import { RefreshModelsButton } from "./RefreshModelsButton"

interface ModelsProps {
  readonly providerGroups: ReadonlyArray<ModelProviderGroup>
  readonly appliedKey: string | null
  readonly choose: (option: ModelOption) => void
}

function CommonModels({
  appliedKey,
  choose,
  onMore,
  providerGroups
}: ModelsProps & { readonly onMore: () => void }) {
  const common = selectCommonModels(
    providerGroups.flatMap(({ models }) => models),
    ({ label, selection }) => ({ slug: selection.model, name: label })
  )
  return (
    <View className="gap-3 pt-3">
      <RowGroup>
        {common.map((option) => (
          <ModelRow
            key={option.key}
            option={option}
            selected={option.key === appliedKey}
            onPress={() => choose(option)}
          />
        ))}
      </RowGroup>
      <RowGroup>
        <LinkRow label="更多模型" onPress={onMore} />
      </RowGroup>
    </View>
  )
}

/** The least height of the search field and the list, on a small phone. */
const LEAST_LIST_HEIGHT = 360

function AllModels({ appliedKey, choose, providerGroups }: ModelsProps) {
  const { height } = useWindowDimensions()
  const [searchQuery, setSearchQuery] = useState("")
  return (
    <View className="shrink gap-3 pt-3" style={{ height: Math.max(height * 0.78, LEAST_LIST_HEIGHT) }}>
      <ModelSearchField value={searchQuery} onChange={setSearchQuery} />
      <ModelPickerList
        providerGroups={providerGroups}
        searchQuery={searchQuery}
        appliedKey={appliedKey}
        onPressModel={choose}
      />
    </View>
  )
}

function RefreshButton({ environmentId }: { readonly environmentId: EnvironmentId }) {
  return (
    <RefreshModelsButton
      isRefreshing={useIsUnderWay(modelRefreshName(environmentId))}
      onPress={() => void refreshModelCatalog(environmentId)}
    />
  )
}

interface ModelPickerSheetProps {
  readonly environmentId: EnvironmentId | null
  readonly visible: boolean
  readonly selectedModel: ModelSelection | null
  readonly providerGroups: ReadonlyArray<ModelProviderGroup>
  readonly onSelectModel: (option: ModelOption) => void
  readonly onClose: () => void
}

/** First the few models that most choose from, then all of them. */
export function ModelPickerSheet({
  environmentId,
  onClose,
  onSelectModel,
  providerGroups,
  selectedModel,
  visible
}: ModelPickerSheetProps) {
  const [showsAll, setShowsAll] = useState(false)
  const [wasVisible, setWasVisible] = useState(visible)
  if (wasVisible !== visible) {
    setWasVisible(visible)
    setShowsAll(false)
  }
  useEffect(() => {
    if (visible) void refreshModelCatalog(environmentId, { silent: true })
  }, [visible, environmentId])

  const models = {
    providerGroups,
    appliedKey: selectedModel && modelSelectionKey(selectedModel),
    choose: (option: ModelOption) => {
      tick()
      onSelectModel(option)
      onClose()
    }
  }
  return (
    <ComposerBottomSheet
      visible={visible}
      title={showsAll ? "更多模型" : "选择模型"}
      headerRight={environmentId && <RefreshButton environmentId={environmentId} />}
      onClose={onClose}
      onBack={showsAll ? () => setShowsAll(false) : undefined}
    >
      {showsAll ? <AllModels {...models} /> : <CommonModels {...models} onMore={() => setShowsAll(true)} />}
    </ComposerBottomSheet>
  )
}
