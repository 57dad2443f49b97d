import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { targetOf } from "../../outbox/drafts/questions"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { usePageTitle } from "../../theme/navigation/usePageTitle"
import { openSettings } from "../../theme/views/openSettings"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { WorkspaceConnectionTitle } from "../../thread-list/sidebar/WorkspaceConnectionTitle"
import { placeOfQuestionAtom } from "../flow/newTaskFlow"

const COMPUTERS = { screen: "SettingsContent", params: { screen: "SettingsEnvironments" } } as const

/** Shows whether the computer is connected, and leads to earlier conversations. On a wide screen, nothing else does. */
export function NewConversationHeader({ question }: { readonly question: string | null }) {
  const navigation = useNavigation()
  const goBack = useGoBack("chats")
  const place = useAtomValue(placeOfQuestionAtom(question ?? ""))
  usePageTitle("新会话")
  return (
    <AndroidScreenHeader
      title=""
      status={
        question !== null && (
          <WorkspaceConnectionTitle
            hideBrandWhenConnected
            target={targetOf(place)}
            onPress={() => openSettings(navigation, COMPUTERS)}
          />
        )
      }
      onBack={goBack}
      actions={[
        { accessibilityLabel: "历史对话", icon: "clock", onPress: () => navigation.navigate("QuickChats") }
      ]}
    />
  )
}
