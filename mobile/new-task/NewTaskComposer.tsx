import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { useNavigation } from "@react-navigation/native"
import { DraftComposer, type DraftComposerProps } from "../composer/DraftComposer"
import { ComposerActionButton } from "../composer/toolbar/ComposerControls"
import { useEnvironmentServerConfig } from "../connection/environmentServers"
import { useIsUnderWay } from "../connection/underWay"
import { defaultModelOption, modelOptionOf } from "../models/modelSelection"
import {
  attachmentBlockAtom,
  caseOfQuestionAtom,
  isComputerConnectedAtom,
  isModelUnavailableAtom,
  modelOfQuestionAtom,
  modelOptionsAtom,
  needsCaseAtom,
  placeOfQuestionAtom
} from "./flow/newTaskFlow"
import { NEW_TASK_START, type StartedTask, startNewTask } from "./flow/startNewTask"

const CASE_UNKNOWN = "连上电脑后，才能在这里提问"
const NEEDS_CASE = "先选择案件，再提问"
const NO_MODEL = "没有可用的模型，请先在电脑上登录助手"

interface NewTaskComposerProps extends Pick<
  DraftComposerProps,
  | "caseLine"
  | "controls"
  | "draftKey"
  | "fieldRef"
  | "hasSkillsButton"
  | "minHeight"
  | "onBackspaceInEmpty"
  | "placeholder"
  | "plusContext"
  | "plusActions"
> {
  /** Shown in place of the name of the default model. */
  readonly defaultModelLabel?: string
  /** The label of the button that begins the task. */
  readonly startLabel: string
  /** Called when the task is queued. Its computer gets it now, or once it is back. */
  readonly onStarted: (task: StartedTask, isConnected: boolean) => void
}

function StartButton({
  blockedReason,
  draftKey,
  hasContent,
  onStart,
  startLabel
}: Pick<NewTaskComposerProps, "draftKey" | "startLabel"> & {
  readonly onStart: () => void
  readonly blockedReason: string | null
  readonly hasContent: boolean
}) {
  const isStarting = useIsUnderWay(NEW_TASK_START)
  const hasProject = useAtomValue(caseOfQuestionAtom(draftKey)) !== null
  const isModelUnavailable = useAtomValue(isModelUnavailableAtom(draftKey))
  return (
    <ComposerActionButton
      accessibilityLabel={isStarting ? "正在启动任务" : (blockedReason ?? startLabel)}
      icon="arrow.up"
      variant="primary"
      disabled={isStarting || blockedReason !== null || !hasContent || !hasProject || isModelUnavailable}
      onPress={onStart}
    />
  )
}

/** The field for a question to a computer, on every screen where one can be asked. */
export function NewTaskComposer({
  defaultModelLabel,
  draftKey,
  onStarted,
  startLabel,
  ...composer
}: NewTaskComposerProps) {
  const navigation = useNavigation()
  const environmentId = useAtomValue(placeOfQuestionAtom(draftKey))?.environmentId ?? null
  const project = useAtomValue(caseOfQuestionAtom(draftKey))
  const model = useAtomValue(modelOfQuestionAtom(draftKey))
  const options = useAtomValue(modelOptionsAtom(draftKey))
  const attachmentBlock = useAtomValue(attachmentBlockAtom(draftKey))
  const isConnected = useAtomValue(isComputerConnectedAtom(draftKey))
  const needsCase = useAtomValue(needsCaseAtom(draftKey))
  // Until the computer has said which models it has, it may well have one.
  const lacksModel = useEnvironmentServerConfig(environmentId) !== null && model === null
  if (environmentId === null) return null
  const start = async () => {
    const wasConnected = appAtomRegistry.get(isComputerConnectedAtom(draftKey))
    const task = await startNewTask(draftKey)
    if (task !== null) onStarted(task, wasConnected)
  }
  const modelOption = modelOptionOf(options, model)
  const isDefault = modelOption?.isDefault === true || modelOption === defaultModelOption(options)
  const caseUnknown = project === null && !isConnected ? CASE_UNKNOWN : null
  const whyNoCase = needsCase ? NEEDS_CASE : caseUnknown
  return (
    <DraftComposer
      {...composer}
      draftKey={draftKey}
      environmentId={environmentId}
      project={project}
      model={model}
      modelOption={modelOption}
      modelLabel={isDefault && !lacksModel ? defaultModelLabel : undefined}
      noModelLabel="选择模型"
      hasCompactableConversation={false}
      maxHeight={220}
      blockedReason={whyNoCase ?? (lacksModel ? NO_MODEL : attachmentBlock)}
      onPressModel={() =>
        navigation.navigate("NewTaskSheet", { screen: "ThreadSettings", params: { question: draftKey } })
      }
      onSubmit={() => void start()}
      renderAction={(state) => (
        <StartButton {...state} draftKey={draftKey} startLabel={startLabel} onStart={() => void start()} />
      )}
    />
  )
}
