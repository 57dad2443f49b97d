import { useNavigation } from "@react-navigation/native"
import { type ReactNode, use } from "react"
import { Pressable, View } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { SymbolView } from "../theme/icons/SymbolView"
import type { SymbolName } from "../theme/icons/symbolIcons"
import { AppText } from "../theme/text/AppText"
import { openSettings } from "../theme/views/openSettings"
import { ShellRailContext, useMainTabChrome } from "./mainTabChrome"
import { useInitial } from "./MainTabTopBar"
import { PlusMenu } from "./PlusMenu"
import { Avatar } from "./TopBar"

export interface PaneHeaderProps {
  readonly title: string
  readonly subtitle?: string | undefined
  /** Belongs to the tab as a whole: the user's own button, or beside a rail, which has that, the tab's tools. */
  readonly showAvatar?: boolean | undefined
  /** In place of those. */
  readonly actions?: ReactNode
  /** The conversations are searched in their own list. */
  readonly chatsPlusMenu?: boolean | undefined
}

const ROUND = "h-9 w-9 items-center justify-center rounded-full bg-subtle active:opacity-65"

export function TwoPaneActionButton({
  accessibilityLabel,
  icon,
  onPress
}: {
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      hitSlop={4}
      onPress={onPress}
      className={ROUND}
    >
      <SymbolView name={icon} size={18} tintColorClassName="accent-foreground" />
    </Pressable>
  )
}

function RailHeaderTools({ chats }: { readonly chats: boolean }) {
  const { onSearch } = useMainTabChrome()
  return (
    <>
      {!chats && <TwoPaneActionButton accessibilityLabel="搜索" icon="magnifyingglass" onPress={onSearch} />}
      <PlusMenu>
        <View className={ROUND}>
          <SymbolView name="plus" size={18} tintColorClassName="accent-foreground" />
        </View>
      </PlusMenu>
    </>
  )
}

export function TwoPaneHeader({
  actions,
  chatsPlusMenu = false,
  showAvatar = false,
  subtitle,
  title
}: PaneHeaderProps) {
  const navigation = useNavigation()
  const initial = useInitial()
  const { top } = useSafeAreaInsets()
  const hasRail = use(ShellRailContext) !== null
  return (
    <View className="bg-screen pb-3 pl-5 pr-4" style={{ paddingTop: top + 18 }}>
      <View className="h-11 flex-row items-center gap-2">
        {showAvatar && !hasRail && (
          <Avatar initial={initial} size={34} onPress={() => openSettings(navigation)} />
        )}
        <View className="min-w-0 flex-1 flex-row items-baseline gap-2">
          <AppText
            accessibilityRole="header"
            numberOfLines={1}
            className="shrink font-orvel-semibold tracking-[-0.4px]"
            style={{ fontSize: 22 }}
          >
            {title}
          </AppText>
          {subtitle !== undefined && (
            <AppText
              numberOfLines={1}
              className="font-orvel-medium text-foreground-muted"
              style={{ fontSize: 22 }}
            >
              {subtitle}
            </AppText>
          )}
        </View>
        {actions ?? (showAvatar && hasRail && <RailHeaderTools chats={chatsPlusMenu} />)}
      </View>
    </View>
  )
}

export const useTwoPaneLeftWidth = (): number => (use(ShellRailContext)?.compact === false ? 380 : 360)

interface Pane {
  readonly header: PaneHeaderProps
  readonly content: ReactNode
}

/** A list, and beside it what is chosen there. */
export function TwoPaneSplit({ left: list, right: detail }: { readonly left: Pane; readonly right: Pane }) {
  const { left, right } = useSafeAreaInsets()
  return (
    <View className="flex-1 flex-row bg-screen" style={{ paddingLeft: left, paddingRight: right }}>
      <View
        className="overflow-hidden border-r border-border-subtle"
        style={{ width: useTwoPaneLeftWidth() }}
      >
        <TwoPaneHeader {...list.header} />
        <View className="min-h-0 flex-1">{list.content}</View>
      </View>
      <View className="min-w-0 flex-1 overflow-hidden">
        <TwoPaneHeader {...detail.header} />
        <View className="min-h-0 flex-1">{detail.content}</View>
      </View>
    </View>
  )
}

export function TwoPaneSingle({
  children,
  header
}: {
  readonly header: PaneHeaderProps
  readonly children: ReactNode
}) {
  const { left, right } = useSafeAreaInsets()
  return (
    <View className="flex-1 bg-screen" style={{ paddingLeft: left, paddingRight: right }}>
      <TwoPaneHeader {...header} />
      <View className="min-h-0 flex-1">{children}</View>
    </View>
  )
}
