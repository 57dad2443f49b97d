import { useState } from "react"
import { View } from "react-native"
import { SafeAreaInsetsContext } from "react-native-safe-area-context"
import { PillButton } from "../frame/PillButton"
import { TOP_BAR, topBarSolidHeight } from "../frame/shellLayout"
import { TopBar } from "../frame/TopBar"
import { GlassTabBar } from "../shell/bars/GlassTabBar"
import { GlassSurface } from "../theme/glass/GlassSurface"
import { Look } from "../theme/Look"
import { CaseHeader } from "../thread-list/CaseHeader"
import { ConversationListRow } from "../thread-list/ConversationListRow"
import { type FirstPicture, pressOnPicture } from "./firstPicture"

const NO_INSETS = { top: 0, right: 0, bottom: 0, left: 0 }
const nothing = () => {}

/** The first screen as it was, made of the same views. It stands until the app itself has drawn. */
export function FirstScreenPicture({ picture }: { readonly picture: FirstPicture }) {
  const [now] = useState(Date.now)
  return (
    <SafeAreaInsetsContext value={NO_INSETS}>
      <Look {...picture.look} isReady save={nothing}>
        <View className="flex-1 bg-screen" style={{ paddingTop: topBarSolidHeight(0) }}>
          <View
            className="w-full flex-1 self-center overflow-hidden"
            style={{ maxWidth: TOP_BAR.maxPageWidth }}
          >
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
          <TopBar initial={picture.initial} title="会话" onOpenSettings={nothing}>
            <GlassSurface className="flex-row" style={{ borderRadius: 22 }}>
              <PillButton accessibilityLabel="打开侧栏" icon="sidebar.right" />
              <PillButton accessibilityLabel="新建" icon="plus" />
            </GlassSurface>
          </TopBar>
          <GlassTabBar selected="chats" onSelect={nothing} onOpenSteward={nothing} />
        </View>
      </Look>
    </SafeAreaInsetsContext>
  )
}
