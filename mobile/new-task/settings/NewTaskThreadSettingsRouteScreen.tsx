import { useAtomValue } from "@effect/atom-react/Hooks"
import { DEFAULT_RUNTIME_MODE } from "@quarnix/contracts/orchestration/turnInputs"
import type {
  ProviderOptionDescriptor,
  ProviderOptionSelection
} from "@quarnix/contracts/providers/providerOptions"
import { type ReactNode, useEffect, useEffectEvent, useState } from "react"
import { View } from "react-native"
import { VESKORA_DESKTOP_SUPPORTS } from "../../connection/computers/desktopSupports"
import { useIsUnderWay } from "../../connection/underWay"
import { modelRefreshName, refreshModelCatalog } from "../../models/modelCatalogRefresh"
import { ModelPickerList, ModelSearchField } from "../../models/ModelPickerList"
import { groupByProvider, type ModelOption, modelSelectionKey } from "../../models/modelSelection"
import {
  applyProviderOptionSelection,
  getProviderOptionCurrentLabel,
  getProviderOptionCurrentValue,
  getProviderOptionDescriptors
} from "../../models/providerOptions"
import { RuntimeModeRow } from "../../models/RuntimeModeRow"
import { updateComposerDraftSettings } from "../../outbox/drafts/draftOperations"
import { showAlert } from "../../platform/screen/alerts"
import { tick } from "../../platform/screen/tick"
import { useGoBack, useGoBackWhenDone } from "../../theme/navigation/useGoBack"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { OptionPickerModal, type OptionPickRequest } from "../../theme/pickers/OptionPickerModal"
import { LinkRow } from "../../theme/views/rows/LinkRow"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { SwitchRow } from "../../theme/views/rows/SwitchRow"
import { READING_WIDTH } from "../../theme/views/Screen"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { modelOfQuestionAtom, modelOptionsAtom, questionAtom } from "../flow/newTaskFlow"
import { canCommitPendingModel, pendingModelAfterPress, selectableChoices } from "./modelOptions"

interface ThreadSettingsOptionsItemProps {
  readonly descriptors: ReadonlyArray<ProviderOptionDescriptor>
  readonly onChange: (choice: ProviderOptionSelection) => void
  /** The last row, which is there whatever the model is. */
  readonly lastRow: ReactNode
  readonly children: ReactNode
}

function ThreadSettingsOptionsItem({
  children,
  descriptors,
  lastRow,
  onChange
}: ThreadSettingsOptionsItemProps) {
  const [openId, setOpenId] = useState<string | null>(null)
  const open = descriptors.find(({ id }) => id === openId)
  const choices: OptionPickRequest | null =
    open?.type === "select"
      ? {
          title: open.label,
          options: selectableChoices(open).map(({ id, label }) => ({ value: id, label })),
          selected: getProviderOptionCurrentValue(open),
          onSelect: (value) => {
            tick()
            onChange({ id: open.id, value: String(value) })
          }
        }
      : null
  return (
    <View className="gap-6 pt-6">
      {(descriptors.length > 0 || lastRow) && (
        <RowGroup title="选项">
          {descriptors.map((descriptor) => {
            const { id, label, type } = descriptor
            return type === "boolean" ? (
              <SwitchRow
                key={id}
                label={label}
                value={getProviderOptionCurrentValue(descriptor) === true}
                onValueChange={(on) => onChange({ id, value: on })}
              />
            ) : (
              <LinkRow
                key={id}
                label={label}
                value={getProviderOptionCurrentLabel(descriptor)}
                onPress={() => setOpenId(id)}
              />
            )
          })}
          {lastRow}
        </RowGroup>
      )}
      {children}
      <OptionPickerModal request={choices} onClose={() => setOpenId(null)} />
    </View>
  )
}

const resolveProviderOptionDescriptors = ({ capabilities, selection }: ModelOption) =>
  capabilities === null
    ? []
    : getProviderOptionDescriptors({ caps: capabilities, selections: selection.options })

/** The model of a question and its options. A model that was pressed is used once the choice is confirmed. */
export default function NewTaskThreadSettingsRouteScreen() {
  const goBack = useGoBack("chats")
  const goBackWhenDone = useGoBackWhenDone("chats")
  const question = useRouteText("ThreadSettings")("question")
  // After a link or a new start of the app, nothing says whose model is chosen. The way then leads back to the question.
  const hasQuestion = question !== null
  const leave = useEffectEvent(goBack)
  useEffect(() => {
    if (!hasQuestion) leave()
  }, [hasQuestion])
  const draftKey = question ?? ""
  const options = useAtomValue(modelOptionsAtom(draftKey))
  const model = useAtomValue(modelOfQuestionAtom(draftKey))
  const { project, runtimeMode = DEFAULT_RUNTIME_MODE } = useAtomValue(questionAtom(draftKey))
  const environmentId = project?.environmentId ?? null
  const isRefreshing = useIsUnderWay(modelRefreshName(environmentId))
  const [pending, setPending] = useState<ModelOption | null>(null)
  const [searchQuery, setSearchQuery] = useState("")
  const [showLegacy, setShowLegacy] = useState(false)

  const providerGroups = groupByProvider(options)
  const appliedKey = model && modelSelectionKey(model)
  const applied = options.find(({ key }) => key === appliedKey)
  // The choice may be the case's own, with options that the list of models does not know of.
  const displayed = pending ?? (applied && model ? { ...applied, selection: model } : null)
  const descriptors = displayed === null ? [] : resolveProviderOptionDescriptors(displayed)

  const apply = (modelSelection: ModelOption["selection"]) =>
    updateComposerDraftSettings(draftKey, { modelSelection })
  const changeOption = (choice: ProviderOptionSelection) => {
    const chosen = applyProviderOptionSelection(descriptors, choice)
    if (chosen === null || displayed === null) return
    const selection = { ...displayed.selection, options: chosen }
    if (pending === null) apply(selection)
    else setPending({ ...pending, selection })
  }
  const finish = () => {
    if (pending !== null) {
      if (!canCommitPendingModel(pending, providerGroups)) {
        showAlert("模型不可用", "请先在网页版或电脑上配置此服务商，或选择其他模型。")
        return
      }
      tick()
      apply(pending.selection)
    }
    goBackWhenDone()
  }
  const runtimeModeRow = VESKORA_DESKTOP_SUPPORTS.runtimeModeSwitch && (
    <RuntimeModeRow
      mode={runtimeMode}
      onChange={(mode) => updateComposerDraftSettings(draftKey, { runtimeMode: mode })}
    />
  )
  const footer = (
    <ThreadSettingsOptionsItem descriptors={descriptors} lastRow={runtimeModeRow} onChange={changeOption}>
      {options.some(({ isLegacy }) => isLegacy) && (
        <RowGroup title="模型目录">
          <SwitchRow label="旧版模型" value={showLegacy} onValueChange={setShowLegacy} />
        </RowGroup>
      )}
    </ThreadSettingsOptionsItem>
  )
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader
        title="会话设置"
        onBack={goBack}
        actions={[
          {
            accessibilityLabel: "刷新模型",
            icon: "arrow.clockwise",
            disabled: isRefreshing || environmentId === null,
            onPress: () => void refreshModelCatalog(environmentId)
          },
          {
            accessibilityLabel: pending === null ? "完成" : "保存会话设置",
            icon: "checkmark",
            onPress: finish
          }
        ]}
      />
      <View className={`${READING_WIDTH} min-h-0 flex-1 gap-3 px-4 pt-2`}>
        <ModelSearchField value={searchQuery} onChange={setSearchQuery} />
        <ModelPickerList
          providerGroups={providerGroups}
          searchQuery={searchQuery}
          showLegacy={showLegacy}
          appliedKey={appliedKey}
          displayedKey={displayed?.key ?? null}
          footer={footer}
          onPressModel={(pressed) => {
            tick()
            setPending((current) =>
              pendingModelAfterPress({ current, pressed, pressedIsApplied: pressed.key === appliedKey })
            )
          }}
        />
      </View>
    </View>
  )
}
