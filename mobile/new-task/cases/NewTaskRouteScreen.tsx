import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { useNavigation } from "@react-navigation/native"
import { useEffect, useEffectEvent, useId, useRef, useState } from "react"
import type { CaseChoice } from "../../cases/picker/caseChoices"
import type { NoCaseChoice } from "../../cases/picker/CasePicker"
import { CasePickerPage } from "../../cases/picker/CasePickerPage"
import { useCaseChoices, useCaseChoicesOf } from "../../cases/picker/useCaseChoices"
import type { NoCaseReason } from "../../cases/picker/whyNoCase"
import { openKeyboardNext } from "../../composer/nextKeyboard"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../../connection/computers/pairingRoutes"
import { onceAtATime } from "../../connection/underWay"
import { useCell } from "../../connection/useCell"
import type { CaseRef } from "../../frame/navigation/selectedCase"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import { convSyncV2EnvironmentIds } from "../../quick-chat/conversations/syncingComputers"
import { useSyncingEnvironmentIds } from "../../quick-chat/conversations/useSyncsToComputer"
import { useGoBack, useGoBackWhenDone } from "../../theme/navigation/useGoBack"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { useChoice } from "../../theme/overlays/coveredScreens"
import { addThreadToProject } from "../../thread/addThreadToProject"
import { askElsewhere } from "../flow/moveQuestion"
import { caseOfQuestionAtom, questionAtom } from "../flow/newTaskFlow"
import { moveTask } from "../flow/startNewTask"
import { addQuickConversationToProject } from "./addQuickConversationToProject"
import { useWorkbenchChoices } from "./useWorkbenchChoices"

const caseOf = (project: ScopedProject | null): CaseRef | undefined =>
  project === null ? undefined : { environmentId: project.environmentId, projectId: project.id }

/** Chooses the case for a new task, or moves a task that was begun already. */
function CaseForTask() {
  const navigation = useNavigation()
  const goBack = useGoBack()
  const goBackWhenDone = useGoBackWhenDone()
  const question = useRouteText("NewTask")("question")
  const choices = [...useCaseChoices(), ...useWorkbenchChoices()]
  const ofDraft = useCell(question === null ? null : caseOfQuestionAtom(question))
  return (
    <CasePickerPage
      title="选择案件"
      onBack={goBack}
      choices={choices}
      chosen={caseOf(ofDraft)}
      leadsOn={question === null}
      onAddComputer={() => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)}
      onPick={({ environmentId, projectId, title }) => {
        if (question === null) {
          const params = { environmentId, projectId, title }
          return navigation.navigate("NewTaskSheet", { screen: "NewTaskDraft", params })
        }
        void moveTask(question, { environmentId, projectId })
        goBackWhenDone()
      }}
    />
  )
}

/** Chooses where a question goes, together with what is typed already. */
function CaseForHome() {
  const navigation = useNavigation()
  const goBack = useGoBack()
  const goBackWhenDone = useGoBackWhenDone()
  const question = useRouteText("NewTask")("question")
  const draft = useCell(question === null ? null : questionAtom(question))
  const pairings = useAtomValue(relayPairingsAtom)
  const workbenches = useWorkbenchChoices()
  const cases = useCaseChoices()
  const syncing = convSyncV2EnvironmentIds(pairings?.values() ?? [])
  // A computer that gets all conversations of the phone has no entry of its own: "对话" without a computer is the same there.
  const choices = [...cases, ...workbenches.filter(({ environmentId }) => !syncing.has(environmentId))]
  const goTo = (target: HomeConversationTarget) => {
    askElsewhere(question, target)
    openKeyboardNext()
    goBackWhenDone()
  }
  const noCase: NoCaseChoice = {
    title: "对话",
    detail: "不需要电脑",
    isConversation: true,
    onPick: () => goTo({ kind: "quick" })
  }
  return (
    <CasePickerPage
      title="选择案件"
      onBack={goBack}
      choices={choices}
      // Null marks "对话".
      chosen={draft === null ? undefined : (draft.project ?? null)}
      noCase={noCase}
      onAddComputer={() => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)}
      onPick={({ environmentId, projectId }) => goTo({ kind: "computer", environmentId, projectId })}
    />
  )
}

interface CaseForConversationProps {
  /** The computers whose cases can be chosen. */
  readonly computers: ReadonlyArray<string>
  /** The computer that has the conversation already. */
  readonly environmentId?: EnvironmentId | null
  readonly reason: NoCaseReason
  /** Answers whether the conversation was added. `isWanted` is false once the user has left the page. */
  readonly add: (to: CaseChoice, threadId: ThreadId, isWanted: () => boolean) => Promise<boolean>
}

/** Chooses the case for a conversation that belongs to none. */
function CaseForConversation({ add, computers, environmentId, reason }: CaseForConversationProps) {
  const goBack = useGoBack()
  const goBackWhenDone = useGoBackWhenDone()
  const threadId = useRouteText("NewTask")("threadId")
  const [busy, setBusy] = useState<CaseRef | null>(null)
  // Each page that is opened has a name of its own. After a press on the wrong client's case, the user goes back, opens the
  // page again, and presses the right one.
  const adding = `add conversation to case ${useId()}`
  const isOpen = useRef(false)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])
  const [isAdded, setIsAdded] = useState(false)
  const addTo = async (choice: CaseChoice) => {
    if (threadId === null) return
    setBusy(choice)
    if (await add(choice, ThreadId.make(threadId), () => isOpen.current)) setIsAdded(true)
    else setBusy(null)
  }
  // If a link has led elsewhere meanwhile, the page closes when the lawyer comes back. It would ask her once more.
  const isDone = useIsSeen() && isAdded
  const leave = useEffectEvent(goBackWhenDone)
  useEffect(() => {
    if (isDone) leave()
  }, [isDone])
  return (
    <CasePickerPage
      title="加入案件"
      onBack={goBack}
      choices={useCaseChoicesOf(computers)}
      environmentId={environmentId}
      busy={busy}
      reason={reason}
      onPick={(choice) => void onceAtATime(adding, () => addTo(choice))}
    />
  )
}

function CaseForThread() {
  const computer = useRouteText("NewTask")("environmentId")
  return (
    <CaseForConversation
      environmentId={computer === null ? null : EnvironmentId.make(computer)}
      computers={computer === null ? [] : [computer]}
      reason={{ title: "没有可加入的案件", detail: "对话会话只能加入案件。" }}
      add={({ environmentId, projectId }, threadId) =>
        addThreadToProject({ environmentId, threadId }, projectId)
      }
    />
  )
}

function CaseForQuickConversation() {
  const syncing = useSyncingEnvironmentIds()
  return (
    <CaseForConversation
      computers={[...syncing]}
      reason={{
        title: "没有在线的电脑可加入案件",
        detail: "需要至少一台已连接、版本较新的电脑，并且电脑上有案件。"
      }}
      add={addQuickConversationToProject}
    />
  )
}

/** The cases, to choose one. */
export default function NewTaskRouteScreen() {
  useChoice()
  switch (useRouteText("NewTask")("selectionMode")) {
    case "home":
      return <CaseForHome />
    case "add-to-project":
      return <CaseForThread />
    case "quick-to-project":
      return <CaseForQuickConversation />
    default:
      return <CaseForTask />
  }
}
