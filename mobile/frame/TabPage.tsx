import { type ReactNode, useState } from "react"
import { ScrollView, View } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { joinClasses } from "../theme/joinClasses"
import { TOP_BAR, topBarSolidHeight } from "../theme/topBar"
import { usePullToRefresh } from "../theme/views/usePullToRefresh"
import { MainTabTopBar } from "./MainTabTopBar"
import { TwoPaneSingle } from "./TwoPane"
import { useShellLayout, useTabBarContentInset } from "./useShellLayout"

/** Whether a page has moved under the top bar. Its screen draws anew only when that changes. */
export const useTopBarScrolled = () => {
  const [isScrolled, setIsScrolled] = useState(false)
  return { isScrolled, report: (offset: number) => setIsScrolled(offset > TOP_BAR.scrollThreshold) }
}

interface TabPageProps {
  readonly title: string
  /** What the page's own header shows beside a rail, in place of `title`. */
  readonly paneTitle?: { readonly title: string; readonly subtitle: string } | undefined
  /** True for a page with columns, which takes all the room beside a rail. */
  readonly isWide?: boolean | undefined
  readonly refresh?: (() => Promise<unknown>) | undefined
  readonly children: ReactNode
}

const NOTHING_TO_REFRESH = async () => undefined

/** A main tab that scrolls as a whole. */
export function TabPage({ children, isWide = false, paneTitle, refresh, title }: TabPageProps) {
  const { left, right, top } = useSafeAreaInsets()
  const paddingBottom = useTabBarContentInset()
  const { isScrolled, report } = useTopBarScrolled()
  const refreshControl = usePullToRefresh(refresh ?? NOTHING_TO_REFRESH)
  const isAlone = useShellLayout().panes === "single"
  const page = (
    <ScrollView
      {...(refresh && { refreshControl })}
      scrollEventThrottle={16}
      showsVerticalScrollIndicator={false}
      onScroll={({ nativeEvent }) => report(nativeEvent.contentOffset.y)}
      contentContainerStyle={{
        paddingTop: isAlone ? topBarSolidHeight(top) : 0,
        paddingLeft: isAlone ? left : 0,
        paddingRight: isAlone ? right : 0,
        paddingBottom
      }}
    >
      <View
        className={joinClasses("w-full gap-4 pt-2", isAlone ? "self-center px-4" : "px-[22px]")}
        style={!isWide && { maxWidth: TOP_BAR.maxPageWidth }}
      >
        {children}
      </View>
    </ScrollView>
  )
  return isAlone ? (
    <View className="flex-1 bg-screen">
      <MainTabTopBar title={title} isScrolled={isScrolled} />
      {page}
    </View>
  ) : (
    <TwoPaneSingle header={{ title, ...paneTitle, pageTitle: title, showAvatar: true }}>{page}</TwoPaneSingle>
  )
}
