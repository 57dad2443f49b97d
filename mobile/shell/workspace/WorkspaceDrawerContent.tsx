import { StackActions, useNavigation } from "@react-navigation/native"
import type { ReactNode } from "react"
import { Platform, Pressable, View } from "react-native"
import { preferredNameInitial } from "../../account/preferredName"
import { usePreferredName } from "../../account/preferredNameStore"
import { openKeyboardNext } from "../../composer/nextKeyboard"
import { dispatchToRoot } from "../../frame/navigation/rootNavigation"
import { useWorkspaceDrawer } from "../../frame/workspace/workspaceDrawer"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { OrvelWordmark } from "../../theme/brand/OrvelWordmark"
import { VeskoraWordmark } from "../../theme/brand/VeskoraWordmark"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { chosenState } from "../../theme/pickers/chosenState"
import { AppText } from "../../theme/text/AppText"
import { openSettings } from "../../theme/views/openSettings"
import { RowSurfaceContext } from "../../theme/views/swipe/swipeContext"
import {
  resolveDrawerSectionHighlight,
  shouldKeepDrawerOpenForSettings,
  shouldReplaceWithComputer
} from "../navigation/drawerRoutes"
import { goToNewConversation } from "../navigation/newConversation"

function DrawerEntry({
  icon,
  label,
  onPress,
  selected
}: {
  readonly icon: SymbolName
  readonly label: string
  readonly selected: boolean
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      {...chosenState(selected)}
      onPress={onPress}
      className={joinClasses(
        "min-h-11 flex-row items-center gap-3 rounded-xl px-3 active:bg-subtle",
        selected && "bg-subtle-strong"
      )}
    >
      <SymbolView name={icon} size={18} tintColorClassName="accent-icon-muted" />
      <AppText className="font-orvel-medium text-base">{label}</AppText>
    </Pressable>
  )
}

function Header({ routeName }: { readonly routeName: string }) {
  const navigation = useNavigation()
  const { close } = useWorkspaceDrawer()
  const { top } = useSafeAreaInsets()
  const highlight = resolveDrawerSectionHighlight(routeName)

  const openChats = () => {
    close()
    if (routeName === "QuickChats") return
    if (routeName === "QuickChat") dispatchToRoot(navigation, StackActions.replace("QuickChats"))
    else navigation.navigate("QuickChats")
  }
  const openComputer = () => {
    close()
    if (routeName === "Computer") return
    if (shouldReplaceWithComputer(routeName)) dispatchToRoot(navigation, StackActions.replace("Computer"))
    else navigation.navigate("Computer")
  }
  return (
    <View className="px-3" style={{ paddingTop: top + 12 }}>
      <View
        accessible
        accessibilityRole="header"
        accessibilityLabel="梧岚，律师工作台"
        className="min-h-11 flex-row items-center gap-1.5 px-3"
      >
        <OrvelWordmark height={30} colorClassName="accent-foreground" />
        <View className="gap-0.5">
          <VeskoraWordmark height={20} />
          <AppText className="text-3xs text-foreground-muted">律师工作台</AppText>
        </View>
      </View>
      <View className="mt-6 gap-1">
        <DrawerEntry icon="bubble.left" label="对话" selected={highlight === "quick"} onPress={openChats} />
        <DrawerEntry
          icon="desktopcomputer"
          label="电脑"
          selected={highlight === "computer"}
          onPress={openComputer}
        />
      </View>
      <AppText className="mt-6 px-1.5 pb-1 font-orvel-bold text-xs text-foreground-muted">最近</AppText>
    </View>
  )
}

const NEW_CONVERSATION_HEIGHT = 52

const useFooterBottom = () => Math.max(useSafeAreaInsets().bottom - 6, 16)

/** How much of the list the two buttons cover. */
export const useDrawerFoot = (): number => useFooterBottom() + NEW_CONVERSATION_HEIGHT + 16

function Footer({ routeName }: { readonly routeName: string }) {
  const navigation = useNavigation()
  const { close, requestBlur, requestFocus } = useWorkspaceDrawer()
  const bottom = useFooterBottom()
  const initial = preferredNameInitial(usePreferredName())
  const { themeAppearance } = useAppearancePreferences()
  const boxShadow = `0 4px 14px rgba(0, 0, 0, ${themeAppearance === "dark" ? 0.3 : 0.08})`
  return (
    <View
      pointerEvents="box-none"
      className="absolute inset-x-0 flex-row items-center justify-between px-4"
      style={{ bottom }}
    >
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="打开设置"
        onPress={() => {
          if (shouldKeepDrawerOpenForSettings(Platform.OS)) requestBlur()
          else close()
          openSettings(navigation)
        }}
        className="h-[49px] w-[49px] items-center justify-center rounded-full border border-border bg-card active:opacity-70"
        style={{ boxShadow }}
      >
        {initial === null ? (
          <SymbolView name="person" size={20} tintColorClassName="accent-foreground" />
        ) : (
          <AppText allowFontScaling={false} className="font-orvel-semibold" style={{ fontSize: 17 }}>
            {initial}
          </AppText>
        )}
      </Pressable>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="新对话"
        onPress={() => {
          if (routeName === "Home") requestFocus()
          else openKeyboardNext()
          close()
          goToNewConversation(navigation)
        }}
        className="w-[136px] flex-row items-center justify-center gap-1.5 rounded-full bg-primary active:opacity-70"
        style={{ boxShadow, height: NEW_CONVERSATION_HEIGHT }}
      >
        <SymbolView name="plus" size={16} tintColorClassName="accent-primary-foreground" />
        <AppText
          allowFontScaling={false}
          className="font-orvel-semibold text-primary-foreground"
          style={{ fontSize: 17 }}
        >
          新对话
        </AppText>
      </Pressable>
    </View>
  )
}

/** What the drawer holds: the sections, the latest conversations, the settings, and the way to a new conversation. */
export function WorkspaceDrawerContent({
  children,
  routeName = "Home"
}: {
  /** The route of the screen under which the drawer lies. */
  readonly routeName?: string | undefined
  /** The latest conversations. They scroll below the two buttons, so they keep free what those cover. */
  readonly children: ReactNode
}) {
  return (
    <View className="flex-1">
      <Header routeName={routeName} />
      <RowSurfaceContext value="bg-drawer">
        <View className="min-h-0 flex-1">{children}</View>
      </RowSurfaceContext>
      <Footer routeName={routeName} />
    </View>
  )
}
