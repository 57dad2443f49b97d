import { useNavigation } from "@react-navigation/native"
import { useEffect } from "react"
import { View } from "react-native"
import { type AddressedQuestion, useAddressedQuestion } from "../../composer/questionAddress"
import { SINGLE_COLUMN_MAX_WIDTH } from "../../frame/workspace/contentGeometry"
import { askNextIn } from "../../outbox/drafts/openQuestions"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { NewConversationHeader } from "./NewConversationHeader"
import { NewConversationScreen } from "./NewConversationScreen"
import { useOwnQuestion, useTabQuestion } from "./useQuestion"

/** A new conversation as a screen of its own. */
function NewConversation({ question }: { readonly question: string | null }) {
  const { bottom } = useSafeAreaInsets()
  return (
    <View className="flex-1 bg-screen">
      <NewConversationHeader question={question} />
      <NewConversationScreen
        isReplaced
        question={question}
        bottomPadding={Math.max(bottom, 12)}
        maxWidth={SINGLE_COLUMN_MAX_WIDTH}
      />
    </View>
  )
}

const WithOwnQuestion = (addressed: AddressedQuestion) => (
  <NewConversation question={useOwnQuestion(addressed)} />
)

function WithQuestionOfTab() {
  const navigation = useNavigation()
  const environmentId = useRouteText("Home")("selectEnvironmentId")
  useEffect(() => {
    if (environmentId === null) return
    askNextIn({ kind: "computer", environmentId })
    navigation.setParams({ selectEnvironmentId: undefined })
  }, [environmentId, navigation])
  return <NewConversation question={useTabQuestion()} />
}

export default function HomeRouteScreen() {
  const addressed = useAddressedQuestion()
  return addressed === null ? <WithQuestionOfTab /> : <WithOwnQuestion {...addressed} />
}
