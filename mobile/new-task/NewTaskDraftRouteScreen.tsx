import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId, MessageId, ProjectId } from "@quarnix/contracts/identifiers"
import { StackActions, useNavigation } from "@react-navigation/native"
import { useEffect, useEffectEvent, useState } from "react"
import { View } from "react-native"
import { useEnvironmentPresentation, useWorkspaceState } from "../connection/computers/environments"
import { whyNothing } from "../connection/computers/whyNothing"
import { useProject } from "../connection/environmentProjects"
import { composerDrafts } from "../outbox/drafts/composerDrafts"
import { openQuestion } from "../outbox/drafts/openQuestions"
import { interruptedEditsHeld } from "../outbox/drafts/pendingTaskEdits"
import { questionIn } from "../outbox/drafts/questions"
import { threadOutboxManager } from "../outbox/queue/threadOutboxManager"
import { useGoBack } from "../theme/navigation/useGoBack"
import { useIsSeen } from "../theme/navigation/useIsSeen"
import { useRouteText } from "../theme/navigation/useRouteText"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { EmptyScreen, WaitingScreen } from "../theme/views/EmptyState"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { placeOfQuestionAtom } from "./flow/newTaskFlow"
import { useKeptQuestion } from "./flow/useKeptQuestion"
import { TaskField } from "./TaskField"
import { WaitingTask } from "./WaitingTask"

/**
 * The key of the draft that the address names. If it names only a case, this goes on with what is half-written there, or begins a draft.
 * Null while there is none: the phone may not have heard of the case yet. If a named draft is gone, its page closes.
 */
const useDraft = (): string | null => {
  const navigation = useNavigation()
  const goBack = useGoBack()
  const given = useRouteText("NewTaskDraft")
  const [draftId, environmentId, projectId] = [given("draftId"), given("environmentId"), given("projectId")]
  const ofCase =
    environmentId === null || projectId === null
      ? null
      : { environmentId: EnvironmentId.make(environmentId), projectId: ProjectId.make(projectId) }
  const { presentation } = useEnvironmentPresentation(ofCase?.environmentId ?? null)
  // The phone still has the cases of a removed computer. `presentation` tells whether the computer is still paired.
  const isCaseKnown = useProject(ofCase) !== null && presentation !== null
  const begun = useKeptQuestion(given("question"))
  const question = draftId ?? begun
  const place = useAtomValue(placeOfQuestionAtom(question ?? ""))
  const hasMoved =
    draftId === null &&
    place !== null &&
    (place.environmentId !== environmentId || place.projectId !== projectId)
  // The address names the case that the lawyer has chosen. A link to the first one then begins another question there.
  useEffect(() => {
    if (!hasMoved) return
    navigation.setParams({ environmentId: place.environmentId, projectId: place.projectId, title: undefined })
  }, [hasMoved, navigation, place])
  // On a screen above, the lawyer may have taken the question out of its case, or removed the computer with its drafts.
  const isThere = place !== null
  const isMissing = useIsSeen() && !isThere && (draftId !== null || isCaseKnown)
  const replace = useEffectEvent(() => {
    if (draftId === null) navigation.setParams({ question: questionIn(ofCase) })
    else goBack()
  })
  useEffect(() => {
    if (isMissing) replace()
  }, [isMissing])
  useEffect(() => (question === null ? undefined : openQuestion(question)), [question])
  return isThere ? question : null
}

/** Shown while the phone does not have the case. Another one can be chosen. */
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

/** The page of a task that was not sent. */
function Draft() {
  const navigation = useNavigation()
  const caseTitle = useRouteText("NewTaskDraft")("title")
  const draftKey = useDraft()
  if (draftKey === null) return <NoCase />
  return (
    <TaskField
      draftKey={draftKey}
      caseTitle={caseTitle ?? ""}
      onWaits={(waiting) => navigation.dispatch(StackActions.replace("NewTaskDraft", waiting))}
    />
  )
}

/** Whether the drafts and waiting tasks are there, which are read after each start of the app. */
const useIsRead = (): boolean => {
  const [isRead, setIsRead] = useState(false)
  useEffect(() => {
    // A failure to read all is no reason to wait: what could be read is there.
    const reading = composerDrafts.ensureLoaded().then(threadOutboxManager.load, () => undefined)
    void reading.then(interruptedEditsHeld).then(() => setIsRead(true))
  }, [])
  return isRead
}

/** Where a new task is written, or changed while it waits for its computer. */
export default function NewTaskDraftRouteScreen() {
  const waitingId = useRouteText("NewTaskDraft")("pendingTaskId")
  const goBack = useGoBack()
  const isRead = useIsRead()
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title={waitingId === null ? "新会话" : "待发送"} onBack={goBack} />
      {isRead && (waitingId === null ? <Draft /> : <WaitingTask id={MessageId.make(waitingId)} />)}
    </View>
  )
}
