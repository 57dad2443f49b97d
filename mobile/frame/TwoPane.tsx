import { useNavigation } from "@react-navigation/native"
import { type ComponentRef, createContext, type ReactNode, use, useEffect, useRef } from "react"
import { View } from "react-native"
import { followOpenedRow } from "../platform/screen/focus"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { usePageTitle } from "../theme/navigation/usePageTitle"
import { openSettings } from "../theme/views/openSettings"
import type { CaptureContext } from "./capture/captureContext"
import { ShellRailContext, useMainTabChrome } from "./mainTabChrome"
import { useInitial } from "./MainTabTopBar"
import { PaneTitleBar, TwoPaneActionButton } from "./PaneTitleBar"
import { PlusMenu } from "./PlusMenu"
import { twoPaneLeftWidth } from "./shellLayout"
import { Avatar } from "./TopBar"

interface PaneHeaderProps {
  readonly title: string
  readonly subtitle?: string | undefined
  /** The title of the browser's tab, where it is not the one in the header. */
  readonly pageTitle?: string | undefined
  /** Shows the user's avatar, or beside a rail, which has the avatar itself, the tab's search and plus menu. */
  readonly showAvatar?: boolean | undefined
  /** Shown in place of the search and the plus menu. */
  readonly actions?: ReactNode
  /** Shows search and plus menu without a rail too: beside a list of cases, the strip has the buttons of the chosen case. */
  readonly hasTools?: boolean | undefined
  /** Leaves out the search button: conversations are searched in their own list. */
  readonly chatsPlusMenu?: boolean | undefined
  readonly isAlone?: boolean | undefined
  /** The case that was chosen in the list, for which new things are begun. */
  readonly chosenCase?: CaptureContext | undefined
}

function TabTools({ chats, chosenCase }: Pick<PaneHeaderProps, "chosenCase"> & { readonly chats: boolean }) {
  const { onSearch } = useMainTabChrome()
  return (
    <>
      {!chats && <TwoPaneActionButton accessibilityLabel="搜索" icon="magnifyingglass" onPress={onSearch} />}
      <PlusMenu context={chosenCase}>
        <TwoPaneActionButton accessibilityLabel="新建" icon="plus" />
      </PlusMenu>
    </>
  )
}

export function TwoPaneHeader({
  actions,
  chatsPlusMenu = false,
  chosenCase,
  hasTools = false,
  isAlone,
  showAvatar = false,
  subtitle,
  title,
  pageTitle = title
}: PaneHeaderProps) {
  const navigation = useNavigation()
  const initial = useInitial()
  const hasRail = use(ShellRailContext) !== null
  usePageTitle(pageTitle)
  return (
    <PaneTitleBar
      title={title}
      subtitle={subtitle}
      isAlone={isAlone}
      leading={
        showAvatar &&
        !hasRail && <Avatar initial={initial} size={34} onPress={() => openSettings(navigation)} />
      }
    >
      {actions ??
        (showAvatar && (hasRail || hasTools) && <TabTools chats={chatsPlusMenu} chosenCase={chosenCase} />)}
    </PaneTitleBar>
  )
}

/** What stands beside the page of a main tab; null where the page has the window to itself. */
export const BesidePageContext = createContext<ReactNode>(null)

/** The page of a main tab that has a rail or a strip beside it. */
export function TwoPaneSingle({
  children,
  header
}: {
  readonly header: PaneHeaderProps
  readonly children: ReactNode
}) {
  const { left, right } = useSafeAreaInsets()
  const listWidth = twoPaneLeftWidth(use(ShellRailContext))
  const beside = use(BesidePageContext)
  const hasBeside = beside !== null
  const listView = useRef<ComponentRef<typeof View>>(null)
  const besideView = useRef<ComponentRef<typeof View>>(null)
  useEffect(
    () =>
      hasBeside && listView.current && besideView.current
        ? followOpenedRow(listView.current, besideView.current)
        : undefined,
    [hasBeside]
  )
  return (
    <View className="flex-1 flex-row bg-screen" style={{ paddingLeft: left, paddingRight: right }}>
      <View
        ref={listView}
        className={
          beside === null ? "min-w-0 flex-1" : "shrink-0 overflow-hidden border-r border-border-subtle"
        }
        style={beside !== null && { width: listWidth }}
      >
        <TwoPaneHeader {...header} isAlone={!hasBeside} />
        <View className="min-h-0 flex-1">{children}</View>
      </View>
      {beside !== null && (
        <View ref={besideView} className="min-w-0 flex-1 overflow-hidden">
          {beside}
        </View>
      )}
    </View>
  )
}
