import { useAtom, useAtomSet, useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useNavigation } from "@react-navigation/native"
import { type RefObject, useEffect, useState } from "react"
import { View } from "react-native"
import { DraftComposer } from "../../composer/DraftComposer"
import type { ComposerEditorHandle } from "../../composer/editor/ComposerEditor"
import { ComposerActionButton } from "../../composer/toolbar/ComposerControls"
import { useDrawerKeyboard } from "../../composer/useDrawerKeyboard"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import { ChatComposerFooter } from "../../feed/ChatComposerFooter"
import { ChatContextChips } from "../../feed/replies/chat/ChatContextChips"
import { ModelPickerSheet } from "../../models/ModelPickerSheet"
import {
  buildModelOptions,
  groupByProvider,
  type ModelOption,
  modelOptionOf,
  modelSelectionKey
} from "../../models/modelSelection"
import { clearThreadSendRejection } from "../../outbox/delivery/deliveryCells"
import { composerDrafts } from "../../outbox/drafts/composerDrafts"
import { updateComposerDraftSettings } from "../../outbox/drafts/draftOperations"
import { useAreScreensCovered } from "../../theme/overlays/coveredScreens"
import { AppText } from "../../theme/text/AppText"
import { useWindowHeight } from "../../theme/views/useWindowHeight"
import { isSessionRunning } from "../activeWork"
import { selectedThreadAtom, threadCreationAtom } from "../creation/threadCreationAtom"
import { openUserInputAtom } from "../questions/userInputAnswers"
import { stopThread } from "../stopThread"
import {
  earlierTurnsAtom,
  isCompactableAtom,
  materialCountAtom,
  pendingRequestsAtom,
  threadSessionAtom
} from "../threadAtoms"
import { LOW_WINDOW, useIsCramped } from "../useIsCramped"
import { sendThreadMessage } from "./sendThreadMessage"
import {
  attachmentBlockAtom,
  isComputerConnectedAtom,
  isModelUnavailableAtom,
  nextModelSelectionAtom,
  openModelSheetAtom,
  sendRejectionAtom,
  threadDraftKey,
  threadProjectAtom
} from "./threadDraftAtoms"
import { ThreadSendRejectionBanner } from "./ThreadSendRejectionBanner"

interface ThreadComposerProps {
  readonly thread: ScopedThreadRef
  readonly fieldRef: RefObject<ComposerEditorHandle | null>
  readonly onSend: () => void
}

function Composer({
  fieldRef,
  hasChips,
  onSend,
  thread
}: ThreadComposerProps & {
  /** True if chips above the field say what the message is about. */
  readonly hasChips: boolean
}) {
  useDrawerKeyboard(fieldRef)
  const { environmentId } = thread
  const key = threadDraftKey(thread)
  const isConnected = useAtomValue(isComputerConnectedAtom(thread))
  const isRunning = isSessionRunning(useAtomValue(threadSessionAtom(thread)))
  const isModelUnavailable = useAtomValue(isModelUnavailableAtom(thread))
  const model = useAtomValue(nextModelSelectionAtom(thread))
  const attachmentBlock = useAtomValue(attachmentBlockAtom(thread))
  const isBeingCreated = useAtomValue(threadCreationAtom(thread)) !== null
  const config = useEnvironmentServerConfig(environmentId)
  const navigation = useNavigation()
  const setOpenModelSheet = useAtomSet(openModelSheetAtom)
  const project = useAtomValue(threadProjectAtom(thread))
  const isOfCase = useAtomValue(
    selectedThreadAtom(thread),
    (shown) => shown !== null && shown.projectId !== WORKBENCH_PROJECT_ID
  )
  const materialCount = useAtomValue(materialCountAtom(thread))
  const hasEarlierTurns = useAtomValue(earlierTurnsAtom(thread)) !== "none"
  const isCompactable = useAtomValue(isCompactableAtom(thread))
  const send = () => {
    if (!isModelUnavailable && sendThreadMessage(thread) !== null) onSend()
  }
  return (
    <View className="min-h-0 shrink">
      {isModelUnavailable && (
        <AppText className="mb-2 self-start rounded-full border border-border bg-card px-3 py-1.5 text-xs text-foreground-muted">
          模型不可用。
        </AppText>
      )}
      {hasChips && (
        <ChatContextChips
          // After a start the name may not be known yet. "案件" keeps its place, so that the text above does not move.
          caseTitle={isOfCase ? (project?.title ?? "案件") : undefined}
          onPressCase={
            project
              ? () => navigation.navigate("CaseThreads", { environmentId, projectId: project.id })
              : undefined
          }
          materialCount={materialCount}
          mayHaveMoreMaterials={hasEarlierTurns}
          onPressMaterials={() => navigation.navigate("ThreadFiles", thread)}
        />
      )}
      <DraftComposer
        draftKey={key}
        environmentId={environmentId}
        project={project}
        model={model}
        modelOption={modelOptionOf(buildModelOptions(config, model), model)}
        plusContext={{ kind: "thread" }}
        hasCompactableConversation={isCompactable}
        placeholder="继续当前会话…"
        minHeight={30}
        maxHeight={160}
        blockedReason={isBeingCreated ? "正在启动任务…" : attachmentBlock}
        onChangeText={() => clearThreadSendRejection(key)}
        onSubmit={send}
        onPressModel={() => setOpenModelSheet(key)}
        fieldRef={fieldRef}
        renderAction={({ blockedReason, hasContent }) =>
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
              onPress={send}
            />
          )
        }
      />
    </View>
  )
}

/** Which model answers the next message. */
function ModelSheet({ fieldRef, thread }: Pick<ThreadComposerProps, "fieldRef" | "thread">) {
  const { environmentId } = thread
  const key = threadDraftKey(thread)
  const [openModelSheet, setOpenModelSheet] = useAtom(openModelSheetAtom)
  const model = useAtomValue(nextModelSelectionAtom(thread))
  const present = useAtomValue(selectedThreadAtom(thread), (shown) => shown?.modelSelection)
  const config = useEnvironmentServerConfig(environmentId)
  const choose = ({ selection }: ModelOption) => {
    // A user who returns to the conversation's own model gets it with the options that it has there.
    const isPresent = present !== undefined && modelSelectionKey(present) === modelSelectionKey(selection)
    updateComposerDraftSettings(key, { modelSelection: isPresent ? present : selection })
  }
  return (
    <ModelPickerSheet
      environmentId={environmentId}
      visible={openModelSheet === key}
      selectedModel={model}
      providerGroups={groupByProvider(buildModelOptions(config, model))}
      onSelectModel={choose}
      onClose={() => {
        setOpenModelSheet(null)
        requestAnimationFrame(() => fieldRef.current?.focus())
      }}
    />
  )
}

/** The field in which the user writes. Its text is still there after a new start of the app. */
export function ThreadComposer(props: ThreadComposerProps) {
  const { thread } = props
  const rejection = useAtomValue(sendRejectionAtom(thread))
  const isAsked = useAtomValue(openUserInputAtom(thread)) !== null
  const hasApproval = useAtomValue(pendingRequestsAtom(thread)).approvals.length > 0
  const isLow = useWindowHeight() < LOW_WINDOW
  const isInTheWay = isAsked || (hasApproval && isLow)
  // A sheet that was opened from the field, such as that behind "+", would disappear with it. In a browser, nothing else
  // could be pressed then.
  const isCovered = useAreScreensCovered()
  const [givesWay, setGivesWay] = useState(isInTheWay)
  if (!isCovered && givesWay !== isInTheWay) setGivesWay(isInTheWay)
  // The field stays while the keyboard is open: without the field, the keyboard would close.
  const isCramped = useIsCramped() && hasApproval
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
      <View className="min-h-0 shrink" style={{ display: givesWay ? "none" : "flex" }}>
        <Composer {...props} hasChips={!isCramped} />
        {!isCramped && <ChatComposerFooter />}
      </View>
      {/* The conversation's settings open it too, also while a question hides the field. */}
      <ModelSheet fieldRef={props.fieldRef} thread={thread} />
    </>
  )
}
