import { useAtomValue } from "@effect/atom-react/Hooks"
import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId, MessageId, ProjectId } from "@quarnix/contracts/identifiers"
import { StackActions, useNavigation } from "@react-navigation/native"
import { useEffect, useEffectEvent, useRef, useState } from "react"
import { ScrollView, View } from "react-native"
import { ComposerCaseLine } from "../composer/toolbar/ComposerControls"
import { namesItsComputer, titleBesideComputer } from "../connection/caseNames"
import { useEnvironmentPresentation, useWorkspaceState } from "../connection/computers/environments"
import { useIsTakenOver } from "../connection/computers/tabEnvironments"
import { whyNothing } from "../connection/computers/whyNothing"
import { useIsPhoneOffline } from "../connection/environmentCatalog"
import { useProject } from "../connection/environmentProjects"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { isHalfWritten } from "../outbox/drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../outbox/drafts/composerDrafts"
import { pendingTaskDraftKey, pendingTaskOfDraft } from "../outbox/drafts/draftKeys"
import { openQuestion } from "../outbox/drafts/openQuestions"
import { interruptedEditsHeld, isTaskChanged, queuedTask } from "../outbox/drafts/pendingTaskEdits"
import { questionIn } from "../outbox/drafts/questions"
import type { QueuedThreadMessage } from "../outbox/queue/queuedThreadMessage"
import { threadOutboxManager } from "../outbox/queue/threadOutboxManager"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { SymbolView } from "../theme/icons/SymbolView"
import { useGoBack } from "../theme/navigation/useGoBack"
import { useIsSeen } from "../theme/navigation/useIsSeen"
import { useRouteText } from "../theme/navigation/useRouteText"
import { useAreScreensCovered } from "../theme/overlays/coveredScreens"
import { showTopToast } from "../theme/overlays/topToast"
import { AppText } from "../theme/text/AppText"
import { AfterAMoment, useAfterAMoment } from "../theme/views/AfterAMoment"
import { EmptyScreen, WaitingScreen } from "../theme/views/EmptyState"
import { GivesWay } from "../theme/views/GivesWay"
import { READING_WIDTH } from "../theme/views/Screen"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { useKeyboardHeight } from "../theme/views/useKeyboardHeight"
import { caseOfQuestionAtom, placeOfQuestionAtom, questionAtom } from "./flow/newTaskFlow"
import {
  beginEditingPendingTask,
  coverEditedPendingTask,
  isPendingTaskOpen,
  leaveEditingPendingTask
} from "./flow/pendingTaskEditing"
import { openingThread, type StartedTask } from "./flow/startNewTask"
import { NewTaskComposer } from "./NewTaskComposer"

/** Whether a task that is no longer queued has become a conversation. It may also have been discarded. */
const hasBegun = (task: QueuedThreadMessage | null): task is QueuedThreadMessage =>
  task !== null && appAtomRegistry.get(environmentThreadShells.threadShellAtom(task)) !== null

/** On a screen above this sheet, the lawyer may have taken the question out of its case, or removed the computer with its drafts. */
const isTask = (draftKey: string): boolean => getComposerDraftSnapshot(draftKey).project !== undefined

interface OpenedTask {
  readonly draftKey: string
  /** Of its case, as far as that is known without the list of cases. */
  readonly title: string
}

/**
 * Opens what the link names: a waiting task, a draft, or a new task in a case. Null until that is done: the list of cases may still be
 * loading, or the link may name no case.
 */
const useOpenedTask = (): { readonly task: OpenedTask | null; readonly lacksCase: boolean } => {
  const given = useRouteText("NewTaskDraft")
  const [draftId, pendingTaskId] = [given("draftId"), given("pendingTaskId")]
  const waitingId = pendingTaskId === null ? null : MessageId.make(pendingTaskId)
  const [environmentId, projectId] = [given("environmentId"), given("projectId")]
  const isForCase = draftId === null && waitingId === null
  const project = useProject(
    environmentId === null || projectId === null
      ? null
      : { environmentId: EnvironmentId.make(environmentId), projectId: ProjectId.make(projectId) }
  )
  const goBack = useGoBack()
  const [task, setTask] = useState<OpenedTask | null>(null)
  const waiting = useRef<QueuedThreadMessage | null>(null)

  /** Undefined while the case is not known yet. Null for a task that was sent or discarded meanwhile. */
  const open = useEffectEvent((): OpenedTask | null | undefined => {
    if (waitingId !== null) {
      const opened = beginEditingPendingTask(waitingId)
      waiting.current = opened ?? waiting.current
      return (
        opened && { draftKey: pendingTaskDraftKey(waitingId), title: opened.creation?.projectTitle ?? "" }
      )
    }
    if (draftId !== null) return isTask(draftId) ? { draftKey: draftId, title: "" } : null
    if (project === null) return undefined
    const draftKey = questionIn({ environmentId: project.environmentId, projectId: project.id })
    return { draftKey, title: titleBesideComputer(project) }
  })
  const navigation = useNavigation()
  const leave = useEffectEvent(() => {
    // The computer may have come back just now: then the task is on its way to it. Or it has gone out while the lawyer read
    // something else, and its conversation is there.
    const going = waitingId === null ? undefined : queuedTask(waitingId)
    const begun = going ?? (hasBegun(waiting.current) ? waiting.current : null)
    if (begun === null) return goBack()
    navigation.dispatch(StackActions.replace("Thread", openingThread(begun)))
  })
  const isOpen = task !== null
  const hasProject = project !== null
  useEffect(() => {
    if (isOpen || (isForCase && !hasProject)) return
    let isLeft = false
    const openOnceRead = async () => {
      // A failure to read all is no reason to wait: what could be read is there.
      await composerDrafts.ensureLoaded().then(threadOutboxManager.load, () => undefined)
      await interruptedEditsHeld()
      if (isLeft) return
      const opened = open()
      if (opened === null) leave()
      else if (opened !== undefined) setTask(opened)
    }
    void openOnceRead()
    return () => {
      isLeft = true
    }
  }, [isOpen, isForCase, hasProject])
  // Another screen can cover this sheet, such as a notification's. If nothing was changed in a waiting task, it may go out meanwhile.
  useEffect(() => {
    if (waitingId === null) return
    const sheet = navigation.getParent()
    const endings = [
      sheet?.addListener("blur", () => void coverEditedPendingTask(waitingId)),
      sheet?.addListener("focus", () => {
        if (!isPendingTaskOpen(waitingId)) setTask(null)
      })
    ]
    return () => {
      endings.forEach((end) => end?.())
      void leaveEditingPendingTask(waitingId)
    }
  }, [navigation, waitingId])
  const question = waitingId === null ? task?.draftKey : undefined
  useEffect(() => {
    if (question === undefined) return
    const close = openQuestion(question)
    const end = navigation.getParent()?.addListener("focus", () => {
      if (!isTask(question)) setTask(null)
    })
    return () => {
      end?.()
      close()
    }
  }, [navigation, question])
  return { task, lacksCase: isForCase && !hasProject && !isOpen }
}

/** For as long as the case is not there, another can be chosen. */
function NoCase() {
  const navigation = useNavigation()
  const why = whyNothing(useWorkspaceState().state)
  if (why === "reading" || why === "connecting") return <WaitingScreen />
  return (
    <AfterAMoment>
      <EmptyScreen
        title="没有找到这个案件"
        detail="它所在的电脑可能还没有连上。也可以换一个案件。"
        actionLabel="选择案件"
        onAction={() => navigation.dispatch(StackActions.replace("NewTask"))}
      />
    </AfterAMoment>
  )
}

/** Names the case above the field. While its own is not there, a button offers to choose another one. */
function useCaseOfTask({ draftKey, title }: OpenedTask, environmentId: EnvironmentId | null) {
  const navigation = useNavigation()
  const { environments } = useWorkspaceState()
  const project = useAtomValue(caseOfQuestionAtom(draftKey))
  const own = useAtomValue(placeOfQuestionAtom(draftKey))
  const computer = environments.find((each) => each.environmentId === environmentId)?.environmentLabel
  const label = project?.title ?? title
  // If computers have cases of the same name, the title names the computer already.
  const isNamed = project !== null && namesItsComputer(project)
  return {
    caseLine: label !== "" && (
      <ComposerCaseLine label={label} place={environments.length > 1 && !isNamed ? computer : undefined} />
    ),
    controls:
      project === null || project.id !== own?.projectId
        ? [
            {
              icon: "exclamationmark.triangle",
              word: "选择案件",
              accessibilityLabel: "选择案件",
              onPress: () =>
                navigation.navigate("NewTaskSheet", { screen: "NewTask", params: { question: draftKey } })
            } as const
          ]
        : []
  }
}

/** Says when a task goes out whose computer is not connected. `isHeld`: not before its screen has been left. */
const useTaskWaits = (environmentId: EnvironmentId | null) => {
  const isPhoneOffline = useIsPhoneOffline()
  const isTakenOver = useIsTakenOver(environmentId ?? "")
  return (isHeld = false): string => {
    if (isTakenOver && !isPhoneOffline)
      return "电脑正在被另一部手机使用，在「我的」里切换到这部手机后自动发出"
    return `${isPhoneOffline ? PHONE_OFFLINE : "电脑离线"}，${isHeld ? "离开本页并" : ""}连上后自动发出`
  }
}

/** Goes on with what was begun: its conversation, or the task as it waits for its computer. */
const useLeaveStarted = (isPending: boolean, taskWaits: () => string) => {
  const navigation = useNavigation()
  return ({ thread, waiting }: StartedTask, isConnected: boolean) => {
    // If the user has opened another screen meanwhile, she stays there.
    if (!navigation.isFocused()) return
    if (isConnected) return navigation.dispatch(StackActions.replace("Thread", thread))
    if (!isPending) return navigation.dispatch(StackActions.replace("NewTaskDraft", waiting))
    const sheet = navigation.getParent()
    if (sheet?.canGoBack()) sheet.goBack()
    else navigation.dispatch(StackActions.replace("MainTabs", { tab: "chats" }))
    showTopToast(taskWaits())
  }
}

/** Whether the task waits as the user has just sent it. Once she changes it, she may be in the middle of a sentence. */
const useIsAsSent = (draftKey: string): boolean => {
  const isSent = useRouteText("NewTaskDraft")("from") === "sent"
  const taskId = pendingTaskOfDraft(draftKey)
  const isChanged = useAtomValue(questionAtom(draftKey), () => taskId !== null && isTaskChanged(taskId))
  return isSent && !isChanged
}

/**
 * A task is held back while its screen is open, because the user may want to change it. If she has just sent it, she only waits
 * for the computer: once that is there, the task goes out, and its conversation takes the place of this screen.
 */
const useGoOutWithComputer = (draftKey: string, isSent: boolean, isAway: boolean, isTyping: boolean) => {
  const navigation = useNavigation()
  const goOut = useEffectEvent(() => {
    const taskId = pendingTaskOfDraft(draftKey)
    const task = taskId === null ? undefined : queuedTask(taskId)
    if (task === undefined || !isSent || isTaskChanged(task.messageId)) return
    navigation.dispatch(StackActions.replace("Thread", openingThread(task)))
  })
  // A file or a model that is being chosen meanwhile is to go along. If she then chooses none, the task still goes out.
  const isPicking = useAtomValue(questionAtom(draftKey), ({ reading }) => reading !== undefined)
  const isSheetOpen = useAreScreensCovered()
  const isSeen = useIsSeen()
  const waits = isAway || isTyping || isPicking || isSheetOpen || !isSeen
  // Between the sheet behind "+" and the picker that it opens, nothing covers this screen for a moment.
  const isFree = useAfterAMoment(!waits)
  useEffect(() => {
    if (isFree) goOut()
  }, [isFree])
}

function TaskEditor({ task, isPending }: { readonly task: OpenedTask; readonly isPending: boolean }) {
  const { draftKey } = task
  const { bottom } = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  const environmentId = useAtomValue(placeOfQuestionAtom(draftKey))?.environmentId ?? null
  const taskWaits = useTaskWaits(environmentId)
  const leaveStarted = useLeaveStarted(isPending, taskWaits)
  const { presentation } = useEnvironmentPresentation(environmentId)
  const isAway = presentation !== null && presentation.connection.phase !== "connected"
  const isAsSent = useIsAsSent(draftKey)
  useGoOutWithComputer(draftKey, isAsSent, isAway, keyboardHeight > 0)
  // A waiting task from which everything was deleted is not sent.
  const hasContent = useAtomValue(questionAtom(draftKey), isHalfWritten)
  const { caseLine, controls } = useCaseOfTask(task, environmentId)
  // Without its case, it would come back as a draft.
  const goesOutOnLeaving = !isAsSent && controls.length === 0
  return (
    <View className="min-h-0 flex-1" style={{ paddingBottom: keyboardHeight }}>
      <ScrollView
        className="flex-1"
        keyboardShouldPersistTaps="handled"
        contentContainerClassName="h-full items-center justify-center px-6"
      >
        <GivesWay>
          <AppText accessibilityRole="header" className="py-2 text-center font-orvel-bold text-2xl">
            要处理什么问题？
          </AppText>
        </GivesWay>
        {isPending && hasContent && (isAway || goesOutOnLeaving) && (
          <View className="flex-row items-center gap-2 py-2">
            <SymbolView
              name={isAway ? "wifi.slash" : "tray.and.arrow.up"}
              size={16}
              tintColorClassName="accent-icon-muted"
            />
            <AppText className="shrink text-sm text-foreground-muted">
              {isAway ? taskWaits(!isAsSent) : "离开本页后自动发出"}
            </AppText>
          </View>
        )}
      </ScrollView>
      <View
        className={`${READING_WIDTH} min-h-0 shrink px-4`}
        style={{ paddingBottom: keyboardHeight > 0 ? 10 : Math.max(bottom, 10) }}
      >
        <NewTaskComposer
          draftKey={draftKey}
          plusContext={{ kind: "thread" }}
          placeholder="输入问题或任务…"
          minHeight={100}
          startLabel="开始任务"
          caseLine={caseLine}
          controls={controls}
          onStarted={leaveStarted}
        />
      </View>
    </View>
  )
}

/** Where a new task is written, or changed while it waits for its computer. */
export default function NewTaskDraftRouteScreen() {
  const isPending = useRouteText("NewTaskDraft")("pendingTaskId") !== null
  const goBack = useGoBack()
  const { lacksCase, task } = useOpenedTask()
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title={isPending ? "待发送" : "新会话"} onBack={goBack} />
      {lacksCase && <NoCase />}
      {task !== null && <TaskEditor task={task} isPending={isPending} />}
    </View>
  )
}
