import type { ReactNode } from "react"
import { Pressable, useWindowDimensions, View } from "react-native"
import { tick } from "../../platform/screen/tick"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { MAX_BASE_FONT_SIZE } from "../../theme/appearance/fontScale"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { wayBack } from "../../theme/presses/pressGuard"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { useIsFlat } from "../../theme/views/useIsFlat"
import type { StewardTab } from "../desk/stewardDesk"
import { StewardAvatar } from "../face/StewardAvatar"
import {
  STEWARD_HEADER_HEIGHT,
  useHeaderTop,
  useRowBelowHeight,
  useStewardHeaderBottom
} from "../look/headerLayout"
import { SkyEdge } from "../look/StewardSky"
import { StewardText } from "../look/StewardText"
import { scaledStewardText } from "../look/textScale"

const STEWARD_HEADER_SOLID_GAP = 4
const STEWARD_HEADER_FEATHER_HEIGHT = 24
const TAB_LETTERS = { size: 14, count: 8 }
/** The width of everything beside the tabs' letters, plus one point for each letter because systems may round widths up. */
const BESIDE_LETTERS = 136 + TAB_LETTERS.count

/** How much the header's letters may grow. Its height is fixed, and fits the largest size that can be chosen in this app. */
const useHeaderGrowth = (): number => MAX_BASE_FONT_SIZE / useAppearancePreferences().appearance.baseFontSize

/** On a narrow phone, and with large letters, the tabs stand closer: the buttons beside them keep their place. */
const useTabPadding = (): number => {
  const letterSize = Math.min(useAppearancePreferences().letterSize, MAX_BASE_FONT_SIZE)
  const letters = TAB_LETTERS.count * scaledStewardText(TAB_LETTERS.size, letterSize).fontSize
  const room = useWindowDimensions().width - BESIDE_LETTERS - letters
  return Math.max(2, Math.min(14, room / (2 * STEWARD_HEADER_TABS.length)))
}

const STEWARD_HEADER_TABS = [
  { tab: "chat", label: "对话" },
  { tab: "today", label: "今天" },
  { tab: "tasks", label: "任务" },
  { tab: "library", label: "文书" }
] as const satisfies ReadonlyArray<{ readonly tab: StewardTab; readonly label: string }>

interface TabButtonProps {
  readonly label: string
  readonly isActive: boolean
  /** True if something waits on that page. */
  readonly isMarked: boolean
  readonly onPress: () => void
}

function TabButton({ isActive, isMarked, label, onPress }: TabButtonProps) {
  const palette = useStewardPalette()
  const paddingHorizontal = useTabPadding()
  const growth = useHeaderGrowth()
  return (
    <Pressable
      accessibilityRole="tab"
      aria-selected={isActive}
      hitSlop={{ top: 7, bottom: 7 }}
      onPress={() => {
        if (!isActive) tick()
        onPress()
      }}
      className="h-8 min-w-0 shrink items-center justify-center rounded-full active:opacity-70"
      style={[{ paddingHorizontal }, isActive && { backgroundColor: palette.tabActiveBg }]}
    >
      <StewardText
        size={TAB_LETTERS.size}
        weight={isActive ? "semibold" : "medium"}
        color={isActive ? "tabActiveFg" : "tabInactiveFg"}
        numberOfLines={1}
        maxFontSizeMultiplier={growth}
      >
        {label}
      </StewardText>
      {isMarked && (
        <View
          style={{
            position: "absolute",
            top: 5,
            right: 7,
            width: 6,
            height: 6,
            borderRadius: 3,
            backgroundColor: palette.signal
          }}
        />
      )}
    </Pressable>
  )
}

function Titles({ subtitle, title }: { readonly title: string; readonly subtitle: string | null }) {
  const growth = useHeaderGrowth()
  return (
    <View className="min-w-0 items-center">
      <StewardText
        accessibilityRole="header"
        aria-level={1}
        size={15}
        weight="semibold"
        numberOfLines={1}
        maxFontSizeMultiplier={growth}
      >
        {title}
      </StewardText>
      {subtitle !== null && (
        <StewardText size={12} color="fgSecondary" numberOfLines={1} maxFontSizeMultiplier={growth} tabular>
          {subtitle}
        </StewardText>
      )}
    </View>
  )
}

/** Makes its content a button that opens the steward's centre. If there is none, the content is not a button. */
function ToCenter({
  children,
  label,
  onOpenCenter
}: {
  readonly children: ReactNode
  readonly label?: string
  readonly onOpenCenter: (() => void) | undefined
}) {
  // A title is cut where there is little room. The picture keeps its size: nothing else leads there from the tabs.
  const width = label === undefined ? "min-w-0 shrink" : "shrink-0"
  if (onOpenCenter === undefined) return <View className={width}>{children}</View>
  return (
    <Pressable
      accessibilityRole="button"
      {...(label !== undefined && { accessibilityLabel: label })}
      hitSlop={4}
      onPress={onOpenCenter}
      className={joinClasses("active:opacity-70", width)}
    >
      {children}
    </Pressable>
  )
}

interface StewardHeaderProps {
  readonly activeTab: StewardTab
  /** Shown in place of the tabs. */
  readonly caseTitle?: string | null
  readonly caseSubtitle?: string | null
  /** True if something waits for the lawyer. */
  readonly isAwaited?: boolean
  /** True while the steward is working. */
  readonly liveActive?: boolean
  readonly avatarUrl?: string | null
  readonly onLeftPress: () => void
  readonly onOpenCenter?: (() => void) | undefined
  readonly onSelectTab: (tab: StewardTab) => void
  /** A row of its own below the buttons. */
  readonly rowBelow?: ReactNode
}

/** Floats over the steward's pages, which vanish into the sky behind it. */
export function StewardHeader({
  activeTab,
  avatarUrl = null,
  caseSubtitle = null,
  caseTitle = null,
  isAwaited = false,
  liveActive = false,
  onLeftPress,
  onOpenCenter,
  onSelectTab,
  rowBelow = null
}: StewardHeaderProps) {
  const palette = useStewardPalette()
  const top = useHeaderTop()
  const rowBelowHeight = useRowBelowHeight()
  const solidHeight = useStewardHeaderBottom(rowBelow !== null) + STEWARD_HEADER_SOLID_GAP
  // While the lawyer types on a low screen, the conversation needs the header's room. It comes back when the keyboard closes.
  if (useIsFlat()) return null
  return (
    <View
      pointerEvents="box-none"
      style={{
        position: "absolute",
        // The header comes before the pages in the tree, so that screen readers and the keyboard reach it first.
        zIndex: 1,
        top: 0,
        left: 0,
        right: 0,
        height: solidHeight + STEWARD_HEADER_FEATHER_HEIGHT,
        overflow: "hidden"
      }}
    >
      <SkyEdge solidHeight={solidHeight} featherHeight={STEWARD_HEADER_FEATHER_HEIGHT} />
      <View
        pointerEvents="box-none"
        className="flex-row items-center justify-between gap-3 px-4"
        style={{ marginTop: top, height: STEWARD_HEADER_HEIGHT }}
      >
        <Pressable
          ref={wayBack}
          accessibilityRole="button"
          accessibilityLabel={caseTitle === null ? "关闭律师助理" : "返回上一级"}
          hitSlop={4}
          onPress={onLeftPress}
          className="h-[38px] w-[38px] items-center justify-center rounded-full active:opacity-70"
          style={{ borderWidth: 1, borderColor: palette.iconBtnBorder, backgroundColor: palette.iconBtnBg }}
        >
          <SymbolView
            name={caseTitle === null ? "xmark" : "chevron.left"}
            size={15}
            tintColor={palette.iconBtnFg}
          />
        </Pressable>
        {caseTitle === null ? (
          <View
            accessibilityRole="tablist"
            className="min-w-0 shrink flex-row items-center"
            style={{
              padding: 2,
              borderRadius: VESKORA_RADIUS.pill,
              borderWidth: 1,
              borderColor: palette.troughBorder,
              backgroundColor: palette.troughBg
            }}
          >
            {STEWARD_HEADER_TABS.map(({ label, tab }) => (
              <TabButton
                key={tab}
                label={label}
                isActive={tab === activeTab}
                isMarked={tab === "today" && tab !== activeTab && isAwaited}
                onPress={() => onSelectTab(tab)}
              />
            ))}
          </View>
        ) : (
          <ToCenter onOpenCenter={onOpenCenter}>
            <Titles title={caseTitle} subtitle={caseSubtitle} />
          </ToCenter>
        )}
        <ToCenter label="打开助理中心" onOpenCenter={onOpenCenter}>
          <StewardAvatar
            size={36}
            halo
            dark={palette.dark}
            active={liveActive}
            avatarUrl={avatarUrl}
            ring={palette.dark ? "#19202d" : "#e4eef9"}
          />
        </ToCenter>
      </View>
      {rowBelow !== null && (
        <View pointerEvents="box-none" className="justify-end px-4" style={{ height: rowBelowHeight }}>
          {rowBelow}
        </View>
      )}
    </View>
  )
}
