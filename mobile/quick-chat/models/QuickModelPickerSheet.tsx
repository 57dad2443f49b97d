import { ActivityIndicator, View } from "react-native"
import { modelDisplayLabel } from "../../models/modelCatalog"
import { ModelChoiceRow } from "../../models/ModelChoiceRow"
import { RefreshModelsButton } from "../../models/RefreshModelsButton"
import { tick } from "../../platform/screen/tick"
import { ComposerBottomSheet } from "../../theme/overlays/ComposerBottomSheet"
import { ComposerSheetScrollView } from "../../theme/overlays/ComposerSheetScrollView"
import { useChoice } from "../../theme/overlays/coveredScreens"
import { AppText } from "../../theme/text/AppText"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { refreshQuickChatModels, selectQuickChatModel, useQuickChatModels } from "../cells/quickChatModels"

/** Which model answers on the phone. */
export function QuickModelPickerSheet({
  onClose,
  visible
}: {
  readonly visible: boolean
  readonly onClose: () => void
}) {
  useChoice(visible)
  const { error, loading, models, selectedModel } = useQuickChatModels()
  return (
    <ComposerBottomSheet
      visible={visible}
      title="选择模型"
      headerRight={
        <RefreshModelsButton isRefreshing={loading} onPress={() => void refreshQuickChatModels()} />
      }
      onClose={onClose}
    >
      <ComposerSheetScrollView className="shrink grow-0 pt-3">
        {error !== null && <AppText className="px-3 pb-3 text-sm text-danger-foreground">{error}</AppText>}
        <RowGroup>
          {models.map(({ id, label, supportsVision }) => (
            <ModelChoiceRow
              key={id}
              model={{ slug: id, label: modelDisplayLabel({ slug: id, name: label }) }}
              notes={supportsVision ? ["支持图片"] : []}
              selected={id === selectedModel?.id}
              onPress={() => {
                tick()
                selectQuickChatModel(id)
                onClose()
              }}
            />
          ))}
        </RowGroup>
        {models.length === 0 && (
          <View className="min-h-24 items-center justify-center">
            {loading ? (
              <ActivityIndicator colorClassName="accent-icon-muted" />
            ) : (
              <AppText className="text-sm text-foreground-muted">暂时没有可用模型，请稍后重试。</AppText>
            )}
          </View>
        )}
      </ComposerSheetScrollView>
    </ComposerBottomSheet>
  )
}
