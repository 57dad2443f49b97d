import { useState } from "react"
import { SafeAreaInsetsContext } from "react-native-safe-area-context"
import { Look } from "../theme/Look"
import { CaseHeader } from "../thread-list/CaseHeader"
import { ConversationListRow } from "../thread-list/ConversationListRow"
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
        </FirstScreenFrame>
      </Look>
    </SafeAreaInsetsContext>
  )
}
