import { useNavigation } from "@react-navigation/native"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"

/** Leads to what was asked before. Nothing else on a wide screen does. */
export function NewConversationHeader() {
  const navigation = useNavigation()
  const goBack = useGoBack("chats")
  return (
    <AndroidScreenHeader
      title=""
      onBack={goBack}
      actions={[
        { accessibilityLabel: "历史对话", icon: "clock", onPress: () => navigation.navigate("QuickChats") }
      ]}
    />
  )
}
