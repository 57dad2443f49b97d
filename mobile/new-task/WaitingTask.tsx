import { useAtomValue } from "@effect/atom-react/Hooks"
import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { MessageId } from "@quarnix/contracts/identifiers"
import { StackActions, useNavigation } from "@react-navigation/native"
import { useEffect, useEffectEvent, useLayoutEffect, useState } from "react"
import { View } from "react-native"
import { useEnvironmentPresentation } from "../connection/computers/environments"
import { useIsTakenOver } from "../connection/computers/tabEnvironments"
import { useIsPhoneOffline } from "../connection/environmentCatalog"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { isHalfWritten } from "../outbox/drafts/composerDraft"
import { pendingTaskDraftKey } from "../outbox/drafts/draftKeys"
import { isTaskChanged, queuedTask } from "../outbox/drafts/pendingTaskEdits"
import type { QueuedThreadMessage } from "../outbox/queue/queuedThreadMessage"
import { SymbolView } from "../theme/icons/SymbolView"
import { useGoBack } from "../theme/navigation/useGoBack"
import { useIsSeen } from "../theme/navigation/useIsSeen"
import { useRouteText } from "../theme/navigation/useRouteText"
import { useAreScreensCovered } from "../theme/overlays/coveredScreens"
import { showTopToast } from "../theme/overlays/topToast"
import { AppText } from "../theme/text/AppText"
import { useAfterAMoment } from "../theme/views/AfterAMoment"
import { useKeyboardHeight } from "../theme/views/useKeyboardHeight"
import { caseOfQuestionAtom, placeOfQuestionAtom, questionAtom } from "./flow/newTaskFlow"
import {
  beginEditingPendingTask,
  coverEditedPendingTask,
  leaveEditingPendingTask
} from "./flow/pendingTaskEditing"
import { openingThread } from "./flow/startNewTask"
import { TaskField } from "./TaskField"

/** Whether a task that is no longer queued has become a conversation. It may also have been discarded. */
const hasBegun = (task: QueuedThreadMessage): boolean =>
  appAtomRegistry.get(environmentThreadShells.threadShellAtom(task)) !== null

/** Holds the task back until the page is left. Gives the task as it was when the page was opened. */
const useHeldTask = (id: MessageId): QueuedThreadMessage | undefined => {
  const navigation = useNavigation()
  const goBack = useGoBack()
  const [task] = useState(() => queuedTask(id))
  /** Holds the task back. False if that is no longer possible: the page then gives way to its conversation, or closes. */
  const hold = useEffectEvent((): boolean => {
    if (beginEditingPendingTask(id) !== null) return true
    // The computer may have come back just now: then the task is on its way to it. Or it has gone out while the lawyer read
    // something else, and its conversation is there.
    const begun = queuedTask(id) ?? (task && hasBegun(task) ? task : undefined)
    if (begun === undefined) goBack()
    else navigation.dispatch(StackActions.replace("Thread", openingThread(begun)))
    return false
  })
  // In a later effect, the page would first be seen without its field.
  useLayoutEffect(() => {
    if (!hold()) return
    // Another screen can cover this sheet, such as a notification's. If nothing was changed, the task may go out meanwhile. In any
    // case, it may be deleted there.
    const sheet = navigation.getParent()
    const endings = [
      sheet?.addListener("blur", () => void coverEditedPendingTask(id)),
      sheet?.addListener("focus", () => void hold())
    ]
    return () => {
      endings.forEach((end) => end?.())
      // Behind another app, the system may have closed the window with this page. Then the lawyer has not left it.
      const isLeft = !navigation.isFocused()
      void (isLeft ? leaveEditingPendingTask(id) : coverEditedPendingTask(id))
    }
  }, [id, navigation])
  return task
}

/** Says when a task goes out whose computer is not connected. `isHeld`: not before its page has been left. */
const useTaskWaits = (environmentId: string | null) => {
  const isPhoneOffline = useIsPhoneOffline()
  const isTakenOver = useIsTakenOver(environmentId ?? "")
  return (isHeld = false): string => {
    if (isTakenOver && !isPhoneOffline)
      return "电脑正在被另一部手机使用，在「我的」里切换到这部手机后自动发出"
    return `${isPhoneOffline ? PHONE_OFFLINE : "电脑离线"}，${isHeld ? "离开本页并" : ""}连上后自动发出`
  }
}

/** Whether the task is as the user has just sent it. Once she changes it, she may be in the middle of a sentence. */
const useIsAsSent = (id: MessageId): boolean => {
  const isSent = useRouteText("NewTaskDraft")("from") === "sent"
  const isChanged = useAtomValue(questionAtom(pendingTaskDraftKey(id)), () => isTaskChanged(id))
  return isSent && !isChanged
}

/**
 * If the user has just sent the task, she only waits for the computer: once that is there, the task goes out, and its
 * conversation takes the place of this page.
 */
const useGoOutWithComputer = (id: MessageId, isAsSent: boolean, isAway: boolean) => {
  const navigation = useNavigation()
  const goOut = useEffectEvent(() => {
    const task = queuedTask(id)
    if (isAsSent && task !== undefined)
      navigation.dispatch(StackActions.replace("Thread", openingThread(task)))
  })
  const isTyping = useKeyboardHeight() > 0
  // A file or a model that is being chosen meanwhile is to go along. If none is chosen in the end, the task still goes out.
  const isPicking = useAtomValue(
    questionAtom(pendingTaskDraftKey(id)),
    ({ reading }) => reading !== undefined
  )
  const isSheetOpen = useAreScreensCovered()
  const isSeen = useIsSeen()
  const waits = isAway || isTyping || isPicking || isSheetOpen || !isSeen
  // Between the sheet behind "+" and the picker that it opens, nothing covers this page for a moment.
  const isFree = useAfterAMoment(!waits)
  useEffect(() => {
    if (isFree) goOut()
  }, [isFree])
}

/** A task that waits for its computer. While this page is open, the task is held back, because the lawyer may want to change it. */
export function WaitingTask({ id }: { readonly id: MessageId }) {
  const draftKey = pendingTaskDraftKey(id)
  const navigation = useNavigation()
  const task = useHeldTask(id)
  const environmentId = useAtomValue(placeOfQuestionAtom(draftKey))?.environmentId ?? null
  const taskWaits = useTaskWaits(environmentId)
  const { presentation } = useEnvironmentPresentation(environmentId)
  const isAway = presentation !== null && presentation.connection.phase !== "connected"
  const isAsSent = useIsAsSent(id)
  useGoOutWithComputer(id, isAsSent, isAway)
  // If everything was deleted, the task is not sent. Without its case, it would come back as a draft.
  const hasContent = useAtomValue(questionAtom(draftKey), isHalfWritten)
  const hasCase = useAtomValue(caseOfQuestionAtom(draftKey)) !== null
  const leave = () => {
    const sheet = navigation.getParent()
    if (sheet?.canGoBack()) sheet.goBack()
    else navigation.dispatch(StackActions.replace("MainTabs", { tab: "chats" }))
    showTopToast(taskWaits())
  }
  return (
    <TaskField draftKey={draftKey} caseTitle={task?.creation?.projectTitle ?? ""} onWaits={leave}>
      {hasContent && (isAway || (hasCase && !isAsSent)) && (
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
    </TaskField>
  )
}
