import { useAtom, useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation, useRoute } from "@react-navigation/native"
import { useEffect, useLayoutEffect, useRef, useState } from "react"
import { ScrollView, View } from "react-native"
import { ComposerRoom } from "../../composer/ComposerRoom"
import type { ComposerEditorHandle } from "../../composer/editor/ComposerEditor"
import { bringBackIntoEmpty, bringReplacedBack, useHomePrefill } from "../../composer/homePrefill"
import type { ComposerControl } from "../../composer/toolbar/ComposerControls"
import { useDrawerKeyboard } from "../../composer/useDrawerKeyboard"
import { useWorkspaceState } from "../../connection/computers/environments"
import { leaveAskedCase } from "../../connection/computers/homeConversationTarget"
import { useProjects } from "../../connection/environmentProjects"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { useIsUnderWay } from "../../connection/underWay"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import { ChatComposerFooter } from "../../feed/ChatComposerFooter"
import { openConversationFromHome } from "../../frame/navigation/openConversationFromHome"
import { resolveAttachmentOnlyText } from "../../outbox/delivery/attachmentOnlyText"
import { composerDraftOf } from "../../outbox/drafts/composerDraft"
import { composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { setComposerDraftText } from "../../outbox/drafts/draftOperations"
import { showAlert } from "../../platform/screen/alerts"
import { outOfReach } from "../../platform/screen/outOfReach"
import { useQuickAttachments } from "../../quick-chat/attachments/useQuickAttachments"
import { QuickComposer, type QuickQuestion } from "../../quick-chat/composer/QuickComposer"
import { QUICK_HOME_DRAFT_KEY, quickSendName } from "../../quick-chat/conversation/quickDraftKeys"
import { quickTitleFrom } from "../../quick-chat/store/quickTitles"
import { beginQuickly } from "../../quick-chat/turns/askQuickly"
import { shownFirst } from "../../theme/navigation/shownFirst"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { useWhileSeen } from "../../theme/navigation/useWhileSeen"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { useAfterAMoment } from "../../theme/views/AfterAMoment"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { useWindowHeight } from "../../theme/views/useWindowHeight"
import { HomeEmptyState } from "../../thread-list/HomeEmptyState"
import {
  isNewTaskComputerConnectedAtom,
  newTaskDraftAtom,
  newTaskNeedsCaseAtom,
  newTaskPlaceAtom
} from "../flow/newTaskFlow"
import { NEW_TASK_START } from "../flow/startNewTask"
import { NewTaskComposer } from "../NewTaskComposer"
import { AskedLine } from "./AskedLine"
import { composerModeAtom } from "./composerModeAtom"
import {
  type ComposerModeKey,
  resolveHomeComposerPlaceholder,
  shouldShowHomePromptStrip
} from "./composerModes"
import { HomeHero } from "./HomeHero"
import { selectRecentProjectWithConversation } from "./homeProject"
import { HomePromptStrip, sceneControl } from "./HomePromptStrip"
import { useHomeTarget } from "./useHomeTarget"
import { useMoveQuestion } from "./useMoveQuestion"

/** A lower window has room for the composer alone. */
const LEAST_HEIGHT_FOR_HERO = 600

const DEFAULT_MODEL = "默认"

const useLastProject = () => {
  const navigation = useNavigation()
  const projects = useProjects()
  const threads = useWhileSeen(environmentThreadShells.threadShellsAtom)
  const project = selectRecentProjectWithConversation({ projects, threads })
  if (project === undefined) return null
  const { environmentId, id: projectId, title } = project
  return {
    title,
    onOpen: () => navigation.navigate("CaseThreads", { environmentId, projectId })
  }
}

/**
 * The navigation of each page for new conversations that is seen, by the key of its screen. When a foldable closes or opens, a new
 * page takes the place of the old one. It then opens the conversation that was begun on the old one just before.
 */
const seenPages = new Map<string, Parameters<typeof openConversationFromHome>[0]>()

export interface NewConversationScreenProps {
  /** Kept free below the composer. */
  readonly bottomPadding: number
  readonly maxWidth: number
  /** It is a screen of its own, in whose place the conversation opens. */
  readonly isReplaced?: boolean
}

/** Where everything begins: a question for the phone's own assistant, or a task for the agent in a case. */
export function NewConversationScreen({
  bottomPadding,
  isReplaced = false,
  maxWidth
}: NewConversationScreenProps) {
  const navigation = useNavigation()
  const { isPlaced, project, target } = useHomeTarget()
  const isSeen = useIsSeen()
  const { key } = useRoute()
  useLayoutEffect(() => {
    if (!isSeen) return
    seenPages.set(key, navigation)
    return () => void seenPages.delete(key)
  }, [isSeen, key, navigation])
  useEffect(() => {
    // A screen of its own does so as it closes.
    if (!isSeen || isReplaced) return
    bringBackIntoEmpty(QUICK_HOME_DRAFT_KEY)
    // A notification can lead here from a question about a client's case, which then waits below the tabs. What is chosen
    // here is not for that question.
    leaveAskedCase()
  }, [isReplaced, isSeen])
  const { environments } = useWorkspaceState()
  const sceneOfTab = useAtom(composerModeAtom)
  // What is asked on a screen of its own has nothing to do with the scene that was chosen in the tab.
  const sceneOfScreen = useState<ComposerModeKey | null>(null)
  const [mode, setMode] = isReplaced ? sceneOfScreen : sceneOfTab
  // Also read while a computer is asked, because files can be moved back from its task.
  const attachmentCount = useQuickAttachments(QUICK_HOME_DRAFT_KEY).attachments.length
  const moveQuestion = useMoveQuestion()
  const lastProject = useLastProject()
  const field = useRef<ComposerEditorHandle>(null)
  const keyboardHeight = useKeyboardHeight()
  const hasRoom = useWindowHeight() >= LEAST_HEIGHT_FOR_HERO

  const isQuick = target?.kind !== "computer"
  // Her computers are read in no time, or cannot be read at all.
  const hasNoComputer = useAfterAMoment(!isQuick && environments.length === 0)
  const isConnected = useAtomValue(isNewTaskComputerConnectedAtom)
  const needsCase = useAtomValue(newTaskNeedsCaseAtom)
  const taskKey = useAtomValue(newTaskPlaceAtom).draftKey
  const draftKey = isQuick ? QUICK_HOME_DRAFT_KEY : taskKey
  const hasField = target !== null && draftKey !== null
  useDrawerKeyboard(field)
  useHomePrefill(target !== null && isPlaced ? draftKey : null, field, isReplaced)
  const quickText = useAtomValue(
    composerDraftsAtom,
    (drafts) => composerDraftOf(drafts, QUICK_HOME_DRAFT_KEY).text
  )
  const task = useAtomValue(newTaskDraftAtom)
  const written = isQuick
    ? { prompt: quickText, attachmentCount }
    : { prompt: task.text, attachmentCount: task.attachments.length }
  // What was asked has left the field, and its conversation comes at once.
  const isAsking = useIsUnderWay(isQuick ? quickSendName(QUICK_HOME_DRAFT_KEY) : NEW_TASK_START)
  const placeholder = resolveHomeComposerPlaceholder({ mode, ...written })

  const leaveScene = () => setMode(null)
  const open = (name: "QuickChat" | "Thread" | "NewTaskSheet", params: object) => {
    setMode(null)
    const page = seenPages.get(key)
    // If the user has opened another screen, tab or conversation meanwhile, she stays there.
    if (page !== undefined) openConversationFromHome(page, { name, params, push: !isReplaced })
  }
  const ask = async (question: QuickQuestion): Promise<boolean> => {
    try {
      const conversationId = await beginQuickly(question)
      const text = resolveAttachmentOnlyText(question.text, question.attachments.length)
      open("QuickChat", { conversationId, shownFirst: shownFirst(quickTitleFrom(text), text) })
      // A screen of its own does so as it closes.
      if (!isReplaced) bringReplacedBack(QUICK_HOME_DRAFT_KEY)
      return true
    } catch (error) {
      showAlert("无法开始对话", userFacingErrorText(error, "请稍后重试。"))
      return false
    }
  }
  const chooseCase = () =>
    navigation.navigate("NewTaskSheet", { screen: "NewTask", params: { selectionMode: "home" } })
  const chooseComputer = () =>
    navigation.navigate("NewTaskSheet", { screen: "NewTaskEnvironment", params: { selectionMode: "home" } })
  const shownCase = project === null || project.id === WORKBENCH_PROJECT_ID ? null : project

  // If the computer has deleted the case, the question belongs to none.
  const isOfCase =
    !isQuick &&
    !needsCase &&
    ![target.projectId ?? WORKBENCH_PROJECT_ID, project?.id].includes(WORKBENCH_PROJECT_ID)

  const choosingCase: ComposerControl = {
    icon: "folder",
    word: "案件",
    accessibilityLabel: "选择案件",
    onPress: chooseCase
  }
  const controls = [
    ...(mode === null ? [] : [sceneControl(mode, leaveScene)]),
    ...(environments.length > 0 && shownCase === null && !isOfCase ? [choosingCase] : [])
  ]
  const asked = !isQuick && (
    <AskedLine
      environmentId={target.environmentId}
      // The case may not have been heard of yet.
      ofCase={shownCase ?? (isOfCase ? { title: "案件" } : null)}
      onChooseCase={chooseCase}
      onChooseComputer={chooseComputer}
      onAskPhone={() => moveQuestion({ kind: "quick" })}
    />
  )
  return (
    <View className="flex-1" style={{ paddingBottom: keyboardHeight }}>
      <ScrollView
        className="flex-1"
        keyboardShouldPersistTaps="handled"
        contentContainerClassName="h-full items-center justify-center"
      >
        {hasNoComputer ? (
          <HomeEmptyState projectCount={0} />
        ) : (
          hasRoom && <HomeHero lastProject={lastProject} />
        )}
      </ScrollView>
      <View
        className="min-h-0 w-full shrink self-center px-4"
        style={{ maxWidth, paddingBottom: keyboardHeight > 0 ? 12 : bottomPadding }}
      >
        {!isAsking && shouldShowHomePromptStrip({ ...written, commandPopoverOpen: false }) && (
          // It has its place before there is a field for what is chosen.
          <View
            {...outOfReach(!hasField)}
            className="min-h-0"
            style={{ flexShrink: 1000, opacity: hasField ? 1 : 0 }}
          >
            <HomePromptStrip
              mode={mode}
              onEnterMode={setMode}
              onPickExample={(text) => {
                if (draftKey !== null) setComposerDraftText(draftKey, text)
                requestAnimationFrame(() => field.current?.focusAtEnd())
              }}
            />
          </View>
        )}
        <View className="min-h-0 shrink">
          {!hasField && <ComposerRoom caseLine={asked} minHeight={44} />}
          {hasField && isQuick && (
            <QuickComposer
              draftKey={QUICK_HOME_DRAFT_KEY}
              placeholder={() => placeholder}
              defaultModelLabel={DEFAULT_MODEL}
              isRunning={false}
              onStop={() => undefined}
              onSend={ask}
              onBackspaceInEmpty={leaveScene}
              onChooseComputer={environments.length > 0 ? chooseComputer : undefined}
              fieldRef={field}
              controls={controls}
            />
          )}
          {hasField && !isQuick && (
            <NewTaskComposer
              plusContext={{ kind: "home", hasMultipleEnvironments: environments.length > 1 }}
              plusActions={{ onSelectProject: chooseCase, onSelectEnvironment: chooseComputer }}
              placeholder={placeholder}
              defaultModelLabel={DEFAULT_MODEL}
              minHeight={44}
              onBackspaceInEmpty={leaveScene}
              fieldRef={field}
              caseLine={asked}
              controls={controls}
              hasSkillsButton={shownCase !== null}
              startLabel={isConnected ? "发送" : "排队"}
              onStarted={({ thread, waiting }, isThere) => {
                if (isThere) open("Thread", thread)
                else open("NewTaskSheet", { screen: "NewTaskDraft", params: waiting })
              }}
            />
          )}
          <ChatComposerFooter />
        </View>
      </View>
    </View>
  )
}
