import { useNavigation } from "@react-navigation/native"
import { use } from "react"
import { displayGreetingName, preferredNameInitial } from "../account/preferredName"
import { usePreferredName } from "../account/preferredNameStore"
import { GlassSurface } from "../theme/glass/GlassSurface"
import { usePageTitle } from "../theme/navigation/usePageTitle"
import { openSettings } from "../theme/views/openSettings"
import { ShellRailContext, useMainTabChrome } from "./mainTabChrome"
import { PillButton } from "./PillButton"
import { PlusMenu } from "./PlusMenu"
import { TopBar } from "./TopBar"
import { TopBarTail } from "./TopBarTail"
import { useShellLayout } from "./useShellLayout"

/** The first letter of the user's name for the avatar, or 我 where the app knows no name. */
export const useInitial = (): string => preferredNameInitial(usePreferredName()) ?? "我"

export const useGreetingName = (): string => displayGreetingName(usePreferredName()) ?? "我的"

/**
 * The bar over a main tab that fills the window. With two panes, `TwoPaneHeader` takes its place; a side strip has the buttons
 * itself. Put it before the page in the tree, so that screen readers and the keyboard reach it first.
 */
export function MainTabTopBar({
  isScrolled,
  title,
  variant
}: {
  readonly title: string
  readonly isScrolled: boolean
  /** "chats" for the conversations, which have a drawer in place of the search. */
  readonly variant?: "chats" | undefined
}) {
  const navigation = useNavigation()
  usePageTitle(title)
  const initial = useInitial()
  const { mode, panes } = useShellLayout()
  const hasRail = use(ShellRailContext) !== null
  const { onOpenSidebar, onSearch } = useMainTabChrome()
  if (panes === "two") return null
  return (
    <TopBar
      initial={initial}
      title={title}
      tail={<TopBarTail isScrolled={isScrolled} />}
      onOpenSettings={() => openSettings(navigation)}
    >
      {(mode === "bottom-bar" || hasRail) && (
        <GlassSurface className="flex-row" style={{ borderRadius: 22 }}>
          {variant === "chats" ? (
            <PillButton accessibilityLabel="打开侧栏" icon="sidebar.right" onPress={onOpenSidebar} />
          ) : (
            <PillButton accessibilityLabel="搜索" icon="magnifyingglass" onPress={onSearch} />
          )}
          <PlusMenu />
        </GlassSurface>
      )}
    </TopBar>
  )
}
