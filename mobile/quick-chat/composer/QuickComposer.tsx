import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { type RefObject, useEffect, useImperativeHandle, useRef, useState } from "react"
import { giveUpPicking } from "../../composer/attachments/pickInto"
import type { ComposerEditorHandle } from "../../composer/editor/ComposerEditor"
import { ComposerField } from "../../composer/editor/ComposerField"
import { ComposerPlusSheet } from "../../composer/sheets/ComposerPlusSheet"
import { ComposerActionButton, type ComposerControl } from "../../composer/toolbar/ComposerControls"
import { ComposerShell } from "../../composer/toolbar/ComposerShell"
import { onceAtATime } from "../../connection/underWay"
import { modelDisplayLabel } from "../../models/modelCatalog"
import { composerDraftOf, isBlank } from "../../outbox/drafts/composerDraft"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { setComposerDraftText } from "../../outbox/drafts/draftOperations"
import { showAlert } from "../../platform/screen/alerts"
import { hasKeyboard } from "../../platform/screen/focus"
import { onceUncovered, useChoice, watchForChoice } from "../../theme/overlays/coveredScreens"
import { showTopToast } from "../../theme/overlays/topToast"
import type { QuickAttachment } from "../attachments/quickAttachment"
import { useQuickAttachments } from "../attachments/useQuickAttachments"
import {
  defaultQuickChatModel,
  quickChatModelsAtom,
  refreshQuickChatModels,
  useQuickChatModels
} from "../cells/quickChatModels"
import { quickSendName } from "../conversation/quickDraftKeys"
import { QuickModelPickerSheet } from "../models/QuickModelPickerSheet"
import type { QuickChatModel } from "../service/listModels"
import { pasteQuickly, quickPickers } from "./attachQuickly"
import { sendFromField } from "./questionsOnTheirWay"
import { QuickAttachmentStrip } from "./QuickAttachmentStrip"
import { quickSendButton } from "./quickSendButton"

export interface QuickQuestion {
  /** The id of the turn that the question becomes. */
  readonly turnId: string
  readonly text: string
  readonly attachments: ReadonlyArray<QuickAttachment>
  readonly model: QuickChatModel
}

export interface QuickComposerProps {
  /** The key under which the text is stored. The draft survives the app. */
  readonly draftKey: string
  readonly placeholder: (written: { readonly text: string; readonly attachmentCount: number }) => string
  /** Shown in place of the default model's name. Any other model is shown by its name. */
  readonly defaultModelLabel?: string
  readonly isRunning: boolean
  /** True while the first question is being sent. Once it has left the field, its conversation opens in a moment. */
  readonly isStarting?: boolean
  readonly onStop: () => void
  /** Resolves with whether the question was taken. One that was not stands in the field again. */
  readonly onSend: (question: QuickQuestion) => Promise<boolean>
  readonly onBackspaceInEmpty?: (() => void) | undefined
  /** Lets the lawyer send the question to a computer instead. Undefined if she can't change where it goes. */
  readonly onChooseComputer?: (() => void) | undefined
  readonly fieldRef?: RefObject<ComposerEditorHandle | null> | undefined
  readonly controls?: ReadonlyArray<ComposerControl> | undefined
}

const isReadable = ({ status }: QuickAttachment) => status !== "failed"

/** Asks whether to go on without what could not be read. */
const confirmWithout = (): Promise<boolean> =>
  new Promise((resolve) =>
    showAlert("附件识别失败", "有附件识别失败，要不要去掉它再发？", [
      { text: "取消", style: "cancel", onPress: () => resolve(false) },
      { text: "去掉", style: "destructive", onPress: () => resolve(true) }
    ])
  )

/** Where a question for the phone's own assistant is written. */
export function QuickComposer(props: QuickComposerProps) {
  const { controls, defaultModelLabel, draftKey, isRunning, onChooseComputer, onSend, onStop } = props
  const {
    attachments: inDraft,
    reading,
    text
  } = useAtomValue(composerDraftsAtom, (drafts) => composerDraftOf(drafts, draftKey))
  const own = useQuickAttachments(draftKey)
  const { attachments, takeFromDraft } = own
  useEffect(takeFromDraft, [takeFromDraft, inDraft])
  const { error, loading, models, selectedModel } = useQuickChatModels()
  const isPicking = reading !== undefined
  const [sheet, setSheet] = useState<"plus" | "model" | null>(null)
  useChoice(sheet === "plus")
  const field = useRef<ComposerEditorHandle>(null)
  useImperativeHandle(props.fieldRef, () => field.current!)
  useEffect(() => void composerDrafts.ensureLoaded().catch(() => undefined), [])
  const count = attachments.length

  const send = async () => {
    if (selectedModel === null) return
    // A busy phone may draw the last letters only after the press.
    const { text: written } = getComposerDraftSnapshot(draftKey)
    const isChoosing = watchForChoice()
    const read = await own.readForSending()
    // That may take a while. If she leaves meanwhile, changes the question or where it goes, or is choosing another file, model or case
    // for it, it is not sent by itself.
    const left = getComposerDraftSnapshot(draftKey)
    const isSame = left.text === written && left.project === undefined && left.reading === undefined
    if (read === null || !isSame || isChoosing()) {
      if (!isBlank(left)) onceUncovered(() => showTopToast("刚才的问题还没发出，仍在输入框里", 4000))
      return
    }
    if (!read.every(isReadable)) {
      if (!(await confirmWithout())) return
      for (const { id } of read.filter((each) => !isReadable(each))) own.remove(id)
      if (written.trim() === "" && !read.some(isReadable)) {
        return showAlert("无法发送", "请先输入问题或添加可用附件。")
      }
    }
    if (hasKeyboard()) requestAnimationFrame(() => field.current?.focus())
    // On a phone the answer gets the room that the keyboard took.
    else field.current?.blur()
    const question = { text: written, attachments: read.filter(isReadable) }
    // She may have chosen another model meanwhile.
    const model = appAtomRegistry.get(quickChatModelsAtom).selectedModel ?? selectedModel
    await sendFromField({ draftKey, own }, question, (turnId) => onSend({ ...question, turnId, model }))
  }

  const button = quickSendButton({
    text,
    attachments,
    isPicking,
    isRunning,
    model: selectedModel,
    isLoadingModels: loading,
    modelsError: error
  })
  const open = (next: "plus" | "model") => {
    field.current?.blur()
    setSheet(next)
  }
  const close = ({ refocus } = { refocus: true }) => {
    setSheet(null)
    if (refocus) requestAnimationFrame(() => field.current?.focus())
  }
  const press = () => {
    if (button.action === "stop") return onStop()
    if (button.action === "send") return void onceAtATime(quickSendName(draftKey), send)
    // Fetches the models again. Until they arrive, the sheet says what is wrong.
    void refreshQuickChatModels()
    open("model")
  }
  const isDefault = selectedModel !== null && selectedModel === defaultQuickChatModel(models)
  const modelLabel = () => {
    if (selectedModel === null) return loading ? "加载模型…" : "选择模型"
    return modelDisplayLabel({ slug: selectedModel.id, name: selectedModel.label })
  }
  return (
    <>
      <ComposerShell
        attachments={
          <QuickAttachmentStrip
            attachments={attachments}
            isPicking={isPicking}
            onGiveUp={() => giveUpPicking(draftKey)}
            onRemove={own.remove}
            onRetry={own.retry}
          />
        }
        onPressPlus={() => open("plus")}
        controls={controls}
        model={{ slug: selectedModel?.id ?? "", label: modelLabel() }}
        modelLabel={isDefault ? defaultModelLabel : undefined}
        onPressModel={() => open("model")}
        action={
          <ComposerActionButton
            accessibilityLabel={props.isStarting && count === 0 ? "正在开始对话" : button.label}
            icon={button.action === "stop" ? "stop.fill" : "arrow.up"}
            variant={button.action === "stop" ? "danger" : "primary"}
            disabled={button.action === null}
            onPress={press}
          />
        }
      >
        <ComposerField
          key={draftKey}
          ref={field}
          value={text}
          onChangeText={(next) => setComposerDraftText(draftKey, next)}
          onPasteImages={(uris) => void pasteQuickly(draftKey, own, count, uris)}
          onBackspaceInEmpty={props.onBackspaceInEmpty}
          onSubmit={() => button.action === "send" && press()}
          placeholder={props.placeholder({ text, attachmentCount: count })}
          minHeight={44}
          maxHeight={220}
        />
      </ComposerShell>
      <ComposerPlusSheet
        visible={sheet === "plus"}
        context={{ kind: "quick", canSwitchComputer: onChooseComputer !== undefined }}
        capabilities={null}
        onClose={close}
        onSelectEnvironment={() => onChooseComputer?.()}
        {...quickPickers(draftKey, own, count)}
      />
      <QuickModelPickerSheet visible={sheet === "model"} onClose={() => close()} />
    </>
  )
}
