import { useState } from "react"
import { View } from "react-native"
import { SafeAreaInsetsContext } from "react-native-safe-area-context"
import { Look } from "../theme/Look"
import { ConversationListRow } from "../thread-list/rows/ConversationListRow"
import { type FirstPicture, pressOnPicture } from "./firstPicture"
import { FirstScreenFrame } from "./FirstScreenFrame"

const NO_INSETS = { top: 0, right: 0, bottom: 0, left: 0 }
const nothing = () => {}

/** The first screen as it was, made of the same views. It stands until the app itself has drawn. */
export function FirstScreenPicture({ picture }: { readonly picture: FirstPicture }) {
  const [now] = useState(Date.now)
  return (
    <SafeAreaInsetsContext value={NO_INSETS}>
      <Look {...picture.look} isReady save={nothing}>
        <FirstScreenFrame initial={picture.initial}>
          <View className="flex-row gap-2 px-4 pb-2 pt-1">
            <View className="h-12 flex-1 rounded-full border border-border-subtle bg-card" />
            <View className="h-12 w-12 rounded-full border border-border-subtle bg-card" />
          </View>
          {picture.rows.map(({ key, ...row }) => (
            <ConversationListRow key={key} {...row} now={now} onSelectThread={pressOnPicture} />
          ))}
        </FirstScreenFrame>
      </Look>
    </SafeAreaInsetsContext>
  )
}
