import { useAtomValue } from "@effect/atom-react/Hooks"
import { StackActions, useNavigation } from "@react-navigation/native"
import type { ReactNode } from "react"
import { ScrollView, View } from "react-native"
import { ComposerCaseLine } from "../composer/toolbar/ComposerControls"
import { namesItsComputer } from "../connection/caseNames"
import { useWorkspaceState } from "../connection/computers/environments"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { AppText } from "../theme/text/AppText"
import { GivesWay } from "../theme/views/GivesWay"
import { READING_WIDTH } from "../theme/views/Screen"
import { useKeyboardHeight } from "../theme/views/useKeyboardHeight"
import { caseOfQuestionAtom, placeOfQuestionAtom } from "./flow/newTaskFlow"
import type { StartedTask } from "./flow/startNewTask"
import { NewTaskComposer } from "./NewTaskComposer"

/** Names the case above the field. While that case is not there, a button offers to choose another one. */
const useCaseOfTask = (draftKey: string, caseTitle: string) => {
  const navigation = useNavigation()
  const { environments } = useWorkspaceState()
  const project = useAtomValue(caseOfQuestionAtom(draftKey))
  const own = useAtomValue(placeOfQuestionAtom(draftKey))
  const computer = environments.find((each) => each.environmentId === own?.environmentId)?.environmentLabel
  const label = project?.title ?? caseTitle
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

interface TaskFieldProps {
  readonly draftKey: string
  /** The title of the case, as far as it is known without the list of cases. */
  readonly caseTitle: string
  /** Called when the task was sent and waits for its computer. If that is connected, the conversation opens instead. */
  readonly onWaits: (waiting: StartedTask["waiting"]) => void
  /** Stands below the heading. */
  readonly children?: ReactNode
}

/** Where the text of a task is written or changed, and sent. */
export function TaskField({ caseTitle, children, draftKey, onWaits }: TaskFieldProps) {
  const navigation = useNavigation()
  const { bottom } = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  const { caseLine, controls } = useCaseOfTask(draftKey, caseTitle)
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
        {children}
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
          onStarted={({ thread, waiting }, isConnected) => {
            // If the user has opened another screen meanwhile, she stays there.
            if (!navigation.isFocused()) return
            if (isConnected) navigation.dispatch(StackActions.replace("Thread", thread))
            else onWaits(waiting)
          }}
        />
      </View>
    </View>
  )
}
