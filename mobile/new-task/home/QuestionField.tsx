import { useAtom, useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { useRef, useState } from "react"
import { View } from "react-native"
import type { ComposerEditorHandle } from "../../composer/editor/ComposerEditor"
import { useNextKeyboard } from "../../composer/nextKeyboard"
import type { ComposerControl } from "../../composer/toolbar/ComposerControls"
import { useDrawerKeyboard } from "../../composer/useDrawerKeyboard"
import { useWorkspaceState } from "../../connection/computers/environments"
import { useIsUnderWay } from "../../connection/underWay"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import { resolveAttachmentOnlyText } from "../../outbox/delivery/attachmentOnlyText"
import { setComposerDraftText } from "../../outbox/drafts/draftOperations"
import { endQuestion } from "../../outbox/drafts/openQuestions"
import { showAlert } from "../../platform/screen/alerts"
import { QuickComposer, type QuickQuestion } from "../../quick-chat/composer/QuickComposer"
import { quickSendName } from "../../quick-chat/conversation/quickDraftKeys"
import { quickTitleFrom } from "../../quick-chat/store/quickTitles"
import { beginQuickly } from "../../quick-chat/turns/askQuickly"
import { shownFirst } from "../../theme/navigation/shownFirst"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { moveQuestion } from "../flow/moveQuestion"
import { caseOfQuestionAtom, isComputerConnectedAtom, needsCaseAtom, questionAtom } from "../flow/newTaskFlow"
import { NEW_TASK_START } from "../flow/startNewTask"
import { NewTaskComposer } from "../NewTaskComposer"
import { AskedLine } from "./AskedLine"
import { composerModeAtom } from "./composerModeAtom"
import {
  type ComposerModeKey,
  resolveHomeComposerPlaceholder,
  shouldShowHomePromptStrip
} from "./composerModes"
import { HomePromptStrip, sceneControl } from "./HomePromptStrip"
import { useOpenBegun } from "./useOpenBegun"

const DEFAULT_MODEL = "默认"

interface QuestionFieldProps {
  /** The question's key. */
  readonly question: string
  /** True if the conversation opens in place of the screen. */
  readonly isReplaced: boolean
}

/** Where a question is written and sent: to the phone's own assistant, or to the agent in a case. */
export function QuestionField({ isReplaced, question }: QuestionFieldProps) {
  const navigation = useNavigation()
  const { environments } = useWorkspaceState()
  const { attachments, project: place, text } = useAtomValue(questionAtom(question))
  const project = useAtomValue(caseOfQuestionAtom(question))
  const needsCase = useAtomValue(needsCaseAtom(question))
  const isConnected = useAtomValue(isComputerConnectedAtom(question))
  const sceneOfTab = useAtom(composerModeAtom)
  // What is asked on a screen of its own has nothing to do with the scene that was chosen in the tab.
  const sceneOfScreen = useState<ComposerModeKey | null>(null)
  const [mode, setMode] = isReplaced ? sceneOfScreen : sceneOfTab
  const field = useRef<ComposerEditorHandle>(null)
  useDrawerKeyboard(field)
  useNextKeyboard(field)
  const openBegun = useOpenBegun(!isReplaced)
  // True from the press on, also while pictures in the question are still being read.
  const isAsking = useIsUnderWay(place === undefined ? quickSendName(question) : NEW_TASK_START)
  const written = { prompt: text, attachmentCount: attachments.length }
  const placeholder = resolveHomeComposerPlaceholder({ mode, ...written })

  const leaveScene = () => setMode(null)
  const open: typeof openBegun = (name, params) => {
    leaveScene()
    openBegun(name, params)
    endQuestion(question)
  }
  const ask = async (asked: QuickQuestion): Promise<boolean> => {
    try {
      const conversationId = await beginQuickly(asked)
      const first = resolveAttachmentOnlyText(asked.text, asked.attachments.length)
      open("QuickChat", { conversationId, shownFirst: shownFirst(quickTitleFrom(first), first) })
      return true
    } catch (error) {
      showAlert("无法开始对话", userFacingErrorText(error, "请稍后重试。"))
      return false
    }
  }
  const choose = (screen: "NewTask" | "NewTaskEnvironment") => () =>
    navigation.navigate("NewTaskSheet", { screen, params: { selectionMode: "home", question } })
  const [chooseCase, chooseComputer] = [choose("NewTask"), choose("NewTaskEnvironment")]

  const shownCase = project?.id === WORKBENCH_PROJECT_ID ? null : project
  // The phone may not have heard of the case yet. If the computer has deleted it, the question belongs to none.
  const isOfCase =
    shownCase !== null ||
    (project === null && place !== undefined && place.projectId !== WORKBENCH_PROJECT_ID && !needsCase)
  const choosingCase: ComposerControl = {
    icon: "folder",
    word: "案件",
    accessibilityLabel: "选择案件",
    onPress: chooseCase
  }
  const shared = {
    draftKey: question,
    defaultModelLabel: DEFAULT_MODEL,
    onBackspaceInEmpty: leaveScene,
    fieldRef: field,
    controls: [
      ...(mode === null ? [] : [sceneControl(mode, leaveScene)]),
      ...(environments.length > 0 && !isOfCase ? [choosingCase] : [])
    ]
  }
  return (
    <>
      <HomePromptStrip
        isOffered={!isAsking && shouldShowHomePromptStrip({ ...written, commandPopoverOpen: false })}
        mode={mode}
        onEnterMode={setMode}
        onPickExample={(example) => {
          setComposerDraftText(question, example)
          requestAnimationFrame(() => field.current?.focusAtEnd())
        }}
      />
      <View className="min-h-0 shrink">
        {place === undefined ? (
          <QuickComposer
            {...shared}
            placeholder={() => placeholder}
            isRunning={false}
            isStarting={isAsking}
            onStop={() => undefined}
            onSend={ask}
            onChooseComputer={environments.length > 0 ? chooseComputer : undefined}
          />
        ) : (
          <NewTaskComposer
            {...shared}
            plusContext={{ kind: "home", hasMultipleEnvironments: environments.length > 1 }}
            plusActions={{ onSelectProject: chooseCase, onSelectEnvironment: chooseComputer }}
            placeholder={placeholder}
            minHeight={44}
            caseLine={
              <AskedLine
                environmentId={place.environmentId}
                ofCase={shownCase ?? (isOfCase ? { title: "案件" } : null)}
                onChooseCase={chooseCase}
                onChooseComputer={chooseComputer}
                onAskPhone={() => moveQuestion(question, null)}
              />
            }
            hasSkillsButton={shownCase !== null}
            startLabel={isConnected ? "发送" : "排队"}
            onStarted={({ thread, waiting }, isThere) => {
              if (isThere) open("Thread", thread)
              else open("NewTaskSheet", { screen: "NewTaskDraft", params: waiting })
            }}
          />
        )}
      </View>
    </>
  )
}
