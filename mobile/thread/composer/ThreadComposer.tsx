import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useEffect, useRef, useState } from "react"
import { View } from "react-native"
import { ComposerAttachmentStrip } from "../../composer/attachments/ComposerAttachmentStrip"
import { ComposerCommandPopover } from "../../composer/commands/ComposerCommandPopover"
import { useComposerCommandMenu } from "../../composer/commands/useComposerCommandMenu"
import { ComposerEditor, type ComposerEditorHandle } from "../../composer/editor/ComposerEditor"
import { modelTexts } from "../../composer/models/modelPickerCatalog"
import { ModelPickerSheet } from "../../composer/models/ModelPickerSheet"
import { buildModelOptions, groupByProvider, modelSelectionKey } from "../../composer/models/modelSelection"
import { ComposerPlusSheet } from "../../composer/sheets/ComposerPlusSheet"
import { ComposerActionButton } from "../../composer/toolbar/ComposerControls"
import { ComposerSendBlockedHint, ComposerShell } from "../../composer/toolbar/ComposerShell"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { useIsUnderWay } from "../../connection/underWay"
import { ChatComposerFooter } from "../../feed/ChatComposerFooter"
import { hasSendableContent } from "../../outbox/delivery/attachmentOnlyText"
import { clearThreadSendRejection } from "../../outbox/delivery/deliveryCells"
import { composerDrafts } from "../../outbox/drafts/composerDrafts"
import {
  removeComposerDraftAttachment,
  setComposerDraftText,
  updateComposerDraftSettings
} from "../../outbox/drafts/draftOperations"
import { useAppearancePreferences } from "../../theme/appearance"
import { AppText } from "../../theme/text/AppText"
import { isSessionRunning } from "../activeWork"
import { stopThread } from "../stopThread"
import { threadSessionAtom } from "../threadAtoms"
import { openUserInputAtom } from "../userInputAnswers"
import { attachFilesToThread, attachMediaToThread, attachPastedToThread, pickingName } from "./attachToThread"
import { sendThreadMessage } from "./sendThreadMessage"
import {
  attachmentBlockAtom,
  isComputerConnectedAtom,
  isModelUnavailableAtom,
  nextModelSelectionAtom,
  sendRejectionAtom,
  threadDraftAtom,
  threadDraftKey,
  threadProjectAtom
} from "./threadDraftAtoms"
import { ThreadSendRejectionBanner } from "./ThreadSendRejectionBanner"

export interface ThreadComposerProps {
  readonly thread: ScopedThreadRef
  readonly onSend: () => void
}

/** At the default text size; it grows with that. */
const TEXT = { fontSize: 17, lineHeight: 24 }

function Composer({ onSend, thread }: ThreadComposerProps) {
  const { environmentId } = thread
  const key = threadDraftKey(thread)
  const { attachments, text } = useAtomValue(threadDraftAtom(thread))
  const isConnected = useAtomValue(isComputerConnectedAtom(thread))
  const isRunning = isSessionRunning(useAtomValue(threadSessionAtom(thread)))
  const isModelUnavailable = useAtomValue(isModelUnavailableAtom(thread))
  const model = useAtomValue(nextModelSelectionAtom(thread))
  const project = useAtomValue(threadProjectAtom(thread))
  const isPicking = useIsUnderWay(pickingName(thread))
  const attachmentBlock = useAtomValue(attachmentBlockAtom(thread))
  const blockedReason = isPicking ? "正在读取图片" : attachmentBlock
  const config = useEnvironmentServerConfig(environmentId)
  const { baseFontSize } = useAppearancePreferences().appearance
  const field = useRef<ComposerEditorHandle>(null)
  const [sheet, setSheet] = useState<"plus" | "model" | null>(null)

  const changeText = (next: string) => {
    if (next !== text) clearThreadSendRejection(key)
    setComposerDraftText(key, next)
  }
  const menu = useComposerCommandMenu({
    draftMessage: text,
    ownerKey: key,
    environmentId,
    projectCwd: project?.workspaceRoot ?? null,
    selectedProviderStatus:
      config?.providers.find(({ instanceId }) => instanceId === model?.instanceId) ?? null,
    hasCompactableConversation: true,
    onChangeDraftMessage: changeText
  })
  const focusSoon = () => requestAnimationFrame(() => field.current?.focus())
  const open = (next: "plus" | "model") => {
    field.current?.blur()
    setSheet(next)
  }
  const insertCommand = () => {
    const { end } = menu.selection
    changeText(`${text.slice(0, end)}/${text.slice(end)}`)
    menu.onSelectionChange({ start: end + 1, end: end + 1 })
  }

  const hasContent = hasSendableContent(text, attachments.length)
  const options = buildModelOptions(config, model)
  const option = model && options.find((each) => each.key === modelSelectionKey(model))
  const scale = baseFontSize / 16
  return (
    <View>
      {menu.trigger !== null && menu.items.length > 0 && (
        <View className="absolute inset-x-0 bottom-full z-10 pb-2">
          <ComposerCommandPopover
            triggerKind={menu.trigger.kind}
            items={menu.items}
            isLoading={menu.isLoading}
            onSelect={(item) => {
              menu.onSelect(item)
              focusSoon()
            }}
          />
        </View>
      )}
      {isModelUnavailable && (
        <AppText className="mb-2 self-start rounded-full bg-subtle px-3 py-1.5 text-xs text-foreground-muted">
          模型不可用。
        </AppText>
      )}
      <ComposerSendBlockedHint hasContent={hasContent} reason={blockedReason} />
      <ComposerShell
        attachments={
          <ComposerAttachmentStrip
            attachments={attachments}
            isPicking={isPicking}
            environmentId={environmentId}
            isConnected={isConnected}
            onRemove={(id) => removeComposerDraftAttachment(key, id)}
          />
        }
        onPressPlus={() => open("plus")}
        model={option ? { slug: option.selection.model, label: modelTexts(option).label } : undefined}
        onPressModel={() => open("model")}
        action={
          isRunning && !hasContent ? (
            <ComposerActionButton
              accessibilityLabel="停止助手"
              icon="stop.fill"
              variant="danger"
              onPress={() => void stopThread(thread)}
            />
          ) : (
            <ComposerActionButton
              accessibilityLabel={blockedReason ?? (isConnected ? "发送" : "排队")}
              icon="arrow.up"
              variant="primary"
              disabled={!hasContent || blockedReason !== null || isModelUnavailable}
              onPress={() => {
                if (sendThreadMessage(thread) !== null) onSend()
              }}
            />
          )
        }
      >
        <ComposerEditor
          // Another thread's field remembers nothing of this one's.
          key={key}
          ref={field}
          value={text}
          onChangeText={changeText}
          selection={menu.selection}
          onSelectionChange={menu.onSelectionChange}
          skills={menu.skills}
          placeholder="继续当前会话…"
          onPasteImages={(uris) => void attachPastedToThread(thread, uris)}
          fontSize={Math.round(TEXT.fontSize * scale)}
          lineHeight={Math.round(TEXT.lineHeight * scale)}
          contentInsetVertical={3}
          minHeight={30}
          maxHeight={160}
        />
      </ComposerShell>
      <ComposerPlusSheet
        visible={sheet === "plus"}
        context={{ kind: "thread" }}
        capabilities={config?.environment.capabilities ?? null}
        projectLabel={project?.title}
        onClose={({ refocus } = { refocus: true }) => {
          setSheet(null)
          if (refocus) focusSoon()
        }}
        onPickCamera={() => void attachMediaToThread(thread, "camera")}
        onPickPhotos={() => void attachMediaToThread(thread, "library")}
        onPickFiles={() => void attachFilesToThread(thread)}
        onInsertCommands={insertCommand}
      />
      <ModelPickerSheet
        environmentId={environmentId}
        visible={sheet === "model"}
        selectedModel={model}
        providerGroups={groupByProvider(options)}
        onSelectModel={({ selection }) => updateComposerDraftSettings(key, { modelSelection: selection })}
        onClose={() => {
          setSheet(null)
          focusSoon()
        }}
      />
    </View>
  )
}

/** Where the user writes. What stands there survives the app. */
export function ThreadComposer(props: ThreadComposerProps) {
  const { thread } = props
  const rejection = useAtomValue(sendRejectionAtom(thread))
  const isAsked = useAtomValue(openUserInputAtom(thread)) !== null
  useEffect(() => void composerDrafts.ensureLoaded().catch(() => undefined), [])
  return (
    <>
      {rejection !== null && (
        <ThreadSendRejectionBanner
          reason={rejection}
          onDismiss={() => clearThreadSendRejection(threadDraftKey(thread))}
        />
      )}
      {/* What was typed before a question came is still there after it. */}
      <View style={{ display: isAsked ? "none" : "flex" }}>
        <Composer {...props} />
        <ChatComposerFooter />
      </View>
    </>
  )
}
