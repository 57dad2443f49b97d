import { type ReactNode, use } from "react"
import { Pressable, View } from "react-native"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useAppearancePreferences } from "../appearance/appearance"
import { SymbolView } from "../icons/SymbolView"
import { joinClasses } from "../joinClasses"
import { BesideListContext, type HeaderAction } from "../navigation/besideList"
import { useSidebarButton } from "../navigation/sidebarButton"
import { usePageTitle } from "../navigation/usePageTitle"
import { wayBack } from "../presses/pressGuard"
import { AppText } from "../text/AppText"
import { useIsFlat } from "./useIsFlat"

function AndroidHeaderIconButton({
  accessibilityLabel,
  icon,
  isSmall = false,
  onPress,
  disabled = false
}: HeaderAction & { readonly isSmall?: boolean }) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      disabled={disabled}
      hitSlop={8}
      onPress={onPress}
      className={joinClasses(
        isSmall ? "h-9 w-9" : "h-11 w-11",
        "items-center justify-center rounded-full bg-subtle active:bg-subtle-strong",
        disabled && "opacity-55"
      )}
    >
      <SymbolView name={icon} tintColorClassName={disabled ? "accent-icon-subtle" : "accent-foreground"} />
    </Pressable>
  )
}

function BackButton({ onPress }: { readonly onPress: () => void }) {
  return (
    <Pressable
      ref={wayBack}
      accessibilityRole="button"
      accessibilityLabel="返回上一级"
      hitSlop={8}
      onPress={onPress}
      className="-mr-2 h-11 w-11 items-center justify-center rounded-full active:bg-subtle"
    >
      <SymbolView name="chevron.left" size={24} tintColorClassName="accent-foreground" />
    </Pressable>
  )
}

const SUBTITLE = "font-orvel-medium text-xs text-foreground-muted"

/** The path of a folder. If it is too long, its beginning is cut: the end says which folder is open. */
function Way({ children }: { readonly children: string }) {
  return (
    <AppText
      numberOfLines={1}
      ellipsizeMode="head"
      // A browser cuts a text where its direction ends. From right to left, that is the beginning of the path.
      className={`mt-px ${SUBTITLE} web:text-left web:[direction:rtl]`}
    >
      <AppText className={`${SUBTITLE} web:[direction:ltr] web:[unicode-bidi:isolate]`}>{children}</AppText>
    </AppText>
  )
}

export interface ScreenHeaderProps {
  readonly title: string
  readonly subtitle?: string | undefined
  /** True if the subtitle is the path of a folder. */
  readonly isWay?: boolean | undefined
  /** Shown in place of the title if that is empty. */
  readonly status?: ReactNode
  /** Leads back. The header then shows no `leadingAction`. */
  readonly onBack?: (() => void) | undefined
  readonly leadingAction?: HeaderAction | undefined
  readonly actions?: ReadonlyArray<HeaderAction> | undefined
  readonly trailing?: ReactNode
  /** True for a header inside a sheet or a pane, where no status bar lies over it. */
  readonly embedded?: boolean | undefined
  readonly hideBottomBorder?: boolean | undefined
}

export function AndroidScreenHeader({
  title,
  subtitle,
  isWay = false,
  status,
  onBack,
  leadingAction,
  actions = [],
  trailing,
  embedded = false,
  hideBottomBorder = false
}: ScreenHeaderProps) {
  const { top } = useSafeAreaInsets()
  const { materialYouStyleLayoutActive } = useAppearancePreferences()
  // The header of a sheet names the sheet, and not the page.
  usePageTitle(embedded ? "" : title)
  const besideList = embedded ? null : use(BesideListContext)
  const isBesideList = besideList !== null
  const sidebarButton = useSidebarButton()
  const isPlace = sidebarButton !== null && !embedded
  const leading = isPlace ? sidebarButton : leadingAction
  const goBack = isBesideList || isPlace ? undefined : onBack
  const shownActions = isBesideList ? [...actions, besideList.begin] : actions
  const hasLeadingControl = goBack !== undefined || leading !== undefined
  const isFlat = useIsFlat()
  // The text that is being typed, and the message that it answers, need the room more. The header is back as soon as the keyboard
  // has closed.
  if (isFlat && !embedded) {
    return (
      <View className={materialYouStyleLayoutActive ? "bg-header" : "bg-screen"} style={{ height: top }} />
    )
  }
  return (
    <View
      className={joinClasses(
        "bg-screen px-3 pb-2.5",
        isBesideList && "px-4",
        materialYouStyleLayoutActive && "border-b border-header-border bg-header",
        hideBottomBorder && "border-b-0"
      )}
      // In line with the title of the list beside it.
      style={{ paddingTop: embedded ? 8 : isBesideList ? top + 16 : Math.max(top, 12) }}
    >
      <View className="min-h-12 flex-row items-center gap-2">
        {goBack ? <BackButton onPress={goBack} /> : leading && <AndroidHeaderIconButton {...leading} />}
        <View className={joinClasses("min-w-0 flex-1", !hasLeadingControl && "pl-1")}>
          {title === "" ? (
            status
          ) : (
            <AppText
              accessibilityRole="header"
              aria-level={1}
              numberOfLines={1}
              className={isBesideList ? "font-orvel-semibold tracking-[-0.4px]" : "font-orvel-bold text-lg"}
              style={isBesideList && { fontSize: 22 }}
            >
              {title}
            </AppText>
          )}
          {subtitle && isWay ? (
            <Way>{subtitle}</Way>
          ) : subtitle ? (
            <AppText numberOfLines={1} className={`mt-px ${SUBTITLE}`}>
              {subtitle}
            </AppText>
          ) : null}
        </View>
        {shownActions.map((action) => (
          <AndroidHeaderIconButton key={action.accessibilityLabel} isSmall={isBesideList} {...action} />
        ))}
        {trailing}
      </View>
    </View>
  )
}

/** The header of a sheet or of a modal pane. */
export function AndroidSheetHeader(props: Omit<ScreenHeaderProps, "embedded">) {
  return <AndroidScreenHeader {...props} embedded />
}
