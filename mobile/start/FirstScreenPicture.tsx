import { useState } from "react"
import { View } from "react-native"
import { SafeAreaInsetsContext } from "react-native-safe-area-context"
import { Look } from "../theme/Look"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { CaseHeader } from "../thread-list/CaseHeader"
import { ConversationListRow } from "../thread-list/ConversationListRow"
import { type FirstPicture, pressOnPicture } from "./firstPicture"
import { HOME_ACTIONS } from "./homeActions"

const NO_INSETS = { top: 0, right: 0, bottom: 0, left: 0 }
const nothing = () => {}
const ACTIONS = HOME_ACTIONS.map((action) => ({ ...action, onPress: nothing }))

/** The first screen as it was, made of the same views. It stands until the app itself has drawn. */
export function FirstScreenPicture({ picture }: { readonly picture: FirstPicture }) {
  const [now] = useState(Date.now)
  return (
    <SafeAreaInsetsContext value={NO_INSETS}>
      <Look {...picture.look} isReady save={nothing}>
        <View className="flex-1 bg-screen">
          <AndroidScreenHeader title={picture.title} actions={ACTIONS} />
          <View className="w-full max-w-[720px] flex-1 self-center overflow-hidden">
            {picture.items.map((item) =>
              item.type === "case" ? (
                <CaseHeader key={item.key} title={item.title} computer={undefined} />
              ) : (
                <ConversationListRow
                  key={item.key}
                  thread={item.thread}
                  now={now}
                  onSelectThread={pressOnPicture}
                />
              )
            )}
          </View>
        </View>
      </Look>
    </SafeAreaInsetsContext>
  )
}
