import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId, MessageId, ProjectId } from "@quarnix/contracts/identifiers"
import { StackActions, useNavigation } from "@react-navigation/native"
import { useEffect, useEffectEvent, useState } from "react"
import { ScrollView, View } from "react-native"
import { DraftComposer } from "../composer/DraftComposer"
import { modelOptionOf } from "../composer/models/modelSelection"
import { ComposerActionButton, ComposerInlineControl } from "../composer/toolbar/ComposerControls"
import { useEnvironmentPresentation } from "../connection/computers/environments"
import { useProject } from "../connection/environmentProjects"
import { useIsUnderWay } from "../connection/underWay"
import { composerDrafts } from "../outbox/drafts/composerDrafts"
import { threadOutbox } from "../outbox/queue/threadOutbox"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { SymbolView } from "../theme/icons/SymbolView"
import { useGoBack } from "../theme/navigation/useGoBack"
import { useRouteText } from "../theme/navigation/useRouteText"
import { showTopToast } from "../theme/overlays/topToast"
import { AppText } from "../theme/text/AppText"
import { READING_WIDTH } from "../theme/views/Screen"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { useKeyboardHeight } from "../theme/views/useKeyboardHeight"
import {
  beginNewTask,
  isNewTaskComputerConnectedAtom,
  isNewTaskModelUnavailableAtom,
  newTaskAttachmentBlockAtom,
  newTaskModelAtom,
  newTaskModelOptionsAtom,
  newTaskPlaceAtom,
  openDraft,
  selectedEnvironmentIdAtom,
  selectedProjectAtom
} from "./flow/newTaskFlow"
import { beginEditingPendingTask, leaveEditingPendingTask } from "./flow/pendingTaskEditing"
import { NEW_TASK_START, startNewTask } from "./flow/startNewTask"

const OFFLINE = "电脑离线，连上后自动发出"

/**
 * Opens what the link names: a task that waits, a draft, or a new task in a case. Its title once that is done; null while
 * it is not, for the case of a computer may still be on its way.
 */
const useOpenedTask = (): string | null => {
  const given = useRouteText("NewTaskDraft")
  const [draftId, pendingTaskId] = [given("draftId"), given("pendingTaskId")]
  const [environmentId, projectId] = [given("environmentId"), given("projectId")]
  const isForCase = draftId === null && pendingTaskId === null
  const project = useProject(
    environmentId === null || projectId === null
      ? null
      : { environmentId: EnvironmentId.make(environmentId), projectId: ProjectId.make(projectId) }
  )
  const goBack = useGoBack()
  const [title, setTitle] = useState<string | null>(null)

  /** Undefined while the case is not there yet; null for what was sent or thrown away meanwhile. */
  const open = useEffectEvent(() => {
    if (pendingTaskId !== null) {
      const task = beginEditingPendingTask(MessageId.make(pendingTaskId))
      return task && (task.creation?.projectTitle ?? "")
    }
    if (draftId !== null) return openDraft(draftId) ? "" : null
    if (project === null) return undefined
    beginNewTask(project)
    return project.title
  })
  const leave = useEffectEvent(goBack)
  const isOpen = title !== null
  const hasProject = project !== null
  useEffect(() => {
    if (isOpen || (isForCase && !hasProject)) return
    let isLeft = false
    const openOnceRead = async () => {
      // What could be read is there in any case.
      await composerDrafts.ensureLoaded().then(threadOutbox.load, () => undefined)
      if (isLeft) return
      const opened = open()
      // Another text must not stand in its place.
      if (opened === null) leave()
      else if (opened !== undefined) setTitle(opened)
    }
    void openOnceRead()
    return () => {
      isLeft = true
    }
  }, [isOpen, isForCase, hasProject])
  useEffect(
    () => () => {
      if (pendingTaskId !== null) void leaveEditingPendingTask()
    },
    [pendingTaskId]
  )
  return title
}

function CaseChip({ title }: { readonly title: string }) {
  const navigation = useNavigation()
  const project = useAtomValue(selectedProjectAtom)
  const label = project?.title ?? title
  return (
    <View className="flex-row flex-wrap justify-center gap-2">
      {label !== "" && <ComposerInlineControl icon="folder" label={label} className="max-w-full" />}
      {project === null && (
        <ComposerInlineControl
          icon="exclamationmark.triangle"
          label="选择案件"
          onPress={() => navigation.navigate("NewTaskSheet", { screen: "NewTask" })}
        />
      )}
    </View>
  )
}

function StartButton({
  blockedReason,
  hasContent
}: {
  readonly blockedReason: string | null
  readonly hasContent: boolean
}) {
  const navigation = useNavigation()
  const isStarting = useIsUnderWay(NEW_TASK_START)
  const hasProject = useAtomValue(selectedProjectAtom) !== null
  const isModelUnavailable = useAtomValue(isNewTaskModelUnavailableAtom)
  const start = async () => {
    const isConnected = appAtomRegistry.get(isNewTaskComputerConnectedAtom)
    const thread = await startNewTask()
    if (thread === null) return
    if (isConnected) return navigation.dispatch(StackActions.replace("Thread", { ...thread }))
    // The whole sheet closes: the case has been chosen, and the task stands in the list.
    const sheet = navigation.getParent()
    if (sheet?.canGoBack()) sheet.goBack()
    else navigation.dispatch(StackActions.replace("MainTabs", { tab: "chats" }))
    showTopToast(OFFLINE)
  }
  return (
    <ComposerActionButton
      accessibilityLabel={isStarting ? "正在启动任务" : (blockedReason ?? "开始任务")}
      icon="arrow.up"
      variant="primary"
      disabled={isStarting || blockedReason !== null || !hasContent || !hasProject || isModelUnavailable}
      onPress={() => void start()}
    />
  )
}

function Composer({
  draftKey,
  environmentId
}: {
  readonly draftKey: string
  readonly environmentId: EnvironmentId
}) {
  const navigation = useNavigation()
  const model = useAtomValue(newTaskModelAtom)
  const options = useAtomValue(newTaskModelOptionsAtom)
  return (
    <DraftComposer
      draftKey={draftKey}
      environmentId={environmentId}
      project={useAtomValue(selectedProjectAtom)}
      model={model}
      modelOption={modelOptionOf(options, model)}
      noModelLabel="选择模型"
      plusContext={{ kind: "thread" }}
      hasCompactableConversation={false}
      placeholder="输入问题或任务…"
      minHeight={100}
      maxHeight={220}
      blockedReason={useAtomValue(newTaskAttachmentBlockAtom)}
      onPressModel={() => navigation.navigate("NewTaskSheet", { screen: "ThreadSettings" })}
      renderAction={(state) => <StartButton {...state} />}
    />
  )
}

/** Where a new task is written, or changed while it waits for its computer. */
export default function NewTaskDraftRouteScreen() {
  const isPending = useRouteText("NewTaskDraft")("pendingTaskId") !== null
  const goBack = useGoBack()
  const { bottom } = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  const title = useOpenedTask()
  const { draftKey } = useAtomValue(newTaskPlaceAtom)
  const environmentId = useAtomValue(selectedEnvironmentIdAtom)
  const { presentation } = useEnvironmentPresentation(environmentId)
  const isAway = presentation !== null && presentation.connection.phase !== "connected"
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title={isPending ? "待发送" : "新会话"} onBack={goBack} />
      {title !== null && (
        <View className="min-h-0 flex-1" style={{ paddingBottom: keyboardHeight }}>
          <ScrollView
            className="flex-1"
            keyboardShouldPersistTaps="handled"
            contentContainerClassName="grow items-center justify-center gap-4 px-6 py-4"
          >
            <AppText accessibilityRole="header" className="text-center font-orvel-bold text-2xl">
              要处理什么问题？
            </AppText>
            <CaseChip title={title} />
            {isPending && isAway && (
              <View className="flex-row items-center gap-2">
                <SymbolView name="wifi.slash" size={16} tintColorClassName="accent-icon-muted" />
                <AppText className="text-sm text-foreground-muted">{OFFLINE}</AppText>
              </View>
            )}
          </ScrollView>
          <View
            className={`${READING_WIDTH} shrink px-4`}
            style={{ paddingBottom: keyboardHeight > 0 ? 10 : Math.max(bottom, 10) }}
          >
            {draftKey !== null && environmentId !== null && (
              <Composer draftKey={draftKey} environmentId={environmentId} />
            )}
          </View>
        </View>
      )}
    </View>
  )
}
