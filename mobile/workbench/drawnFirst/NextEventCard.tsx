import { Pressable, useWindowDimensions, View } from "react-native"
import { resolveShellLayout } from "../../frame/shellLayout"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useOptionalThemeAppearance } from "../../theme/appearance/appearance"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { clockLabel } from "../../theme/time/clockLabel"
import { clockTimeAt } from "../../theme/time/clockTime"
import type { WorkbenchNextEvent } from "../rules/schedule"
import { startLabel, type WorkbenchItem } from "../rules/workbenchItems"

// The card is dark in every appearance: it is the one thing that must be seen in passing.

const GLOW = {
  backgroundImage: "radial-gradient(circle at 92% 0%, rgba(37, 99, 235, 0.34), rgba(37, 99, 235, 0) 70%)",
  // The glow would begin anew under the border, with a blue line at the left and lower edge.
  backgroundRepeat: "no-repeat"
}

function Countdown({ remainingMinutes }: Pick<WorkbenchNextEvent, "remainingMinutes">) {
  const [hours, minutes] = [Math.floor(remainingMinutes / 60), remainingMinutes % 60]
  const parts = [
    ...(hours > 0 ? [[hours, "小时"] as const] : []),
    ...(minutes > 0 || hours === 0 ? [[minutes, "分"] as const] : [])
  ]
  return (
    <AppText
      accessibilityRole="text"
      accessibilityLabel={`还有 ${parts.map(([value, unit]) => `${value} ${unit}`).join(" ")}`}
      maxFontSizeMultiplier={1.2}
      className="text-white"
    >
      {parts.map(([value, unit]) => (
        <AppText key={unit} maxFontSizeMultiplier={1.2} className="text-white">
          <AppText
            maxFontSizeMultiplier={1.2}
            className="font-orvel-bold text-[38px] leading-[44px] tabular-nums text-white"
          >
            {value}
          </AppText>
          <AppText maxFontSizeMultiplier={1.2} className="text-[13px] text-white/60">
            {unit}
          </AppText>
        </AppText>
      ))}
    </AppText>
  )
}

function Progress({
  nextEvent: { item, progress },
  nowMinutes
}: {
  readonly nextEvent: WorkbenchNextEvent
  readonly nowMinutes: number
}) {
  const at = `${Math.round(progress * 1000) / 10}%` as const
  return (
    <View
      accessibilityElementsHidden
      importantForAccessibility="no-hide-descendants"
      aria-hidden
      className="gap-2"
    >
      <View className="h-5 justify-center">
        <View className="border-t-2 border-dotted border-white/30" />
        <View className="absolute h-0.5 rounded-full bg-white" style={{ width: at }} />
        <View className="absolute right-0 h-3.5 w-3.5 rounded-full border-2 border-white bg-[#0b0d12]" />
        <View
          className="absolute -ml-2.5 h-5 w-5 items-center justify-center rounded-full bg-white/15"
          style={{ left: at }}
        >
          <View className="h-3 w-3 rounded-full bg-white" />
        </View>
      </View>
      <View className="flex-row justify-between gap-3">
        <AppText className="text-2xs tabular-nums text-white/60">
          现在 {clockLabel(clockTimeAt(nowMinutes), "now")}
        </AppText>
        <AppText className="text-2xs tabular-nums text-white/60">
          {startLabel(item)} {item.tag}
        </AppText>
      </View>
    </View>
  )
}

function CardButton({
  icon,
  isFirst,
  label,
  onPress,
  spoken
}: {
  readonly icon: "arrow.up.right" | "folder"
  readonly label: string
  readonly spoken: string
  readonly isFirst: boolean
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={spoken}
      onPress={onPress}
      className={joinClasses(
        "min-h-11 flex-row items-center gap-1.5 rounded-full px-4 py-2 active:opacity-70",
        isFirst ? "bg-white" : "bg-white/15"
      )}
    >
      <SymbolView name={icon} size={15} tintColor={isFirst ? "#0b0d12" : "#ffffff"} />
      <AppText
        className={joinClasses("font-orvel-medium text-sm", isFirst ? "text-[#0b0d12]" : "text-white")}
      >
        {label}
      </AppText>
    </Pressable>
  )
}

/** The next event of today, with the time that is left and the way there. */
export function NextEventCard({
  nextEvent,
  nowMinutes,
  onOpen,
  onShowPlace
}: {
  readonly nextEvent: WorkbenchNextEvent
  readonly nowMinutes: number
  readonly onOpen: (item: WorkbenchItem) => void
  readonly onShowPlace: (place: string) => void
}) {
  const { item, remainingMinutes } = nextEvent
  const { caseName, location: place, tag, target, title } = item
  const heading = caseName ?? title
  const detail = place ?? (title === heading ? null : title)
  const isDark = useOptionalThemeAppearance() === "dark"
  const { mode, panes } = resolveShellLayout(useWindowDimensions().width, useSafeAreaInsets())
  // A single column beside a strip of tabs is low: with the progress bar, the to-dos would begin below the screen.
  const hasProgress = mode === "bottom-bar" || panes === "two"
  return (
    <View
      className={joinClasses(
        "gap-4 overflow-hidden rounded-[22px] border-continuous bg-[#0b0d12] p-5",
        isDark && "border border-white/10"
      )}
      style={GLOW}
    >
      <View className="flex-row items-center gap-2">
        <View className="h-1.5 w-1.5 rounded-full bg-[#2563eb]" />
        <AppText className="flex-1 text-xs text-white/60">下一件 · {tag}</AppText>
        <AppText className="text-xs tabular-nums text-white/60">今天 {startLabel(item)}</AppText>
      </View>
      <View className="flex-row flex-wrap items-center justify-between gap-x-4 gap-y-1">
        <View className="min-w-36 flex-1 gap-1">
          <AppText
            numberOfLines={2}
            textBreakStrategy="balanced"
            className="font-orvel-bold text-lg text-white web:text-balance"
          >
            {heading}
          </AppText>
          {detail !== null && (
            <AppText numberOfLines={2} className="text-xs text-white/60">
              {detail}
            </AppText>
          )}
        </View>
        <Countdown remainingMinutes={remainingMinutes} />
      </View>
      {hasProgress && <Progress nextEvent={nextEvent} nowMinutes={nowMinutes} />}
      {(place !== null || target !== null) && (
        <View className="flex-row flex-wrap gap-2">
          {place !== null && (
            <CardButton
              isFirst
              icon="arrow.up.right"
              label="导航过去"
              spoken={`导航过去，${place}`}
              onPress={() => onShowPlace(place)}
            />
          )}
          {target !== null && (
            <CardButton
              isFirst={false}
              icon="folder"
              label="看案卷"
              spoken={`看案卷，${heading}`}
              onPress={() => onOpen(item)}
            />
          )}
        </View>
      )}
    </View>
  )
}
