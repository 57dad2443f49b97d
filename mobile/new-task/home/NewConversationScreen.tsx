import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { ScrollView, View } from "react-native"
import { ComposerRoom } from "../../composer/ComposerRoom"
import { useWorkspaceState } from "../../connection/computers/environments"
import { useProjects } from "../../connection/environmentProjects"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { ChatComposerFooter } from "../../feed/ChatComposerFooter"
import { useWhileSeen } from "../../theme/navigation/useWhileSeen"
import { useAfterAMoment } from "../../theme/views/AfterAMoment"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { useWindowHeight } from "../../theme/views/useWindowHeight"
import { HomeEmptyState } from "../../thread-list/HomeEmptyState"
import { placeOfQuestionAtom } from "../flow/newTaskFlow"
import { HomeHero } from "./HomeHero"
import { selectRecentProjectWithConversation } from "./homeProject"
import { QuestionField } from "./QuestionField"

/** A lower window has room for the composer alone. */
const LEAST_HEIGHT_FOR_HERO = 600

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

export interface NewConversationScreenProps {
  /** The key of the question in the field. Null until there is one. */
  readonly question: string | null
  /** The room that is kept free below the composer. */
  readonly bottomPadding: number
  readonly maxWidth: number
  /** True for a screen of its own. The conversation then opens in its place. */
  readonly isReplaced?: boolean
}

/** Where everything begins: a question for the phone's own assistant, or a task for the agent in a case. */
export function NewConversationScreen({
  bottomPadding,
  isReplaced = false,
  maxWidth,
  question
}: NewConversationScreenProps) {
  const { environments } = useWorkspaceState()
  const asksComputer = useAtomValue(placeOfQuestionAtom(question ?? "")) !== null
  const lastProject = useLastProject()
  const keyboardHeight = useKeyboardHeight()
  const hasRoom = useWindowHeight() >= LEAST_HEIGHT_FOR_HERO
  // The saved computers are read in no time, or cannot be read at all.
  const hasNoComputer = useAfterAMoment(asksComputer && environments.length === 0)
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
        {question === null ? (
          <ComposerRoom minHeight={44} />
        ) : (
          <QuestionField question={question} isReplaced={isReplaced} />
        )}
        <ChatComposerFooter />
      </View>
    </View>
  )
}
