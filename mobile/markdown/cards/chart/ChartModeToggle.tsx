import { Pressable, View } from "react-native"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"

export type ChartMode = "chart" | "table"

const TABS = [
  { mode: "chart", label: "图" },
  { mode: "table", label: "表" }
] as const

export function ChartModeToggle({
  mode: shown,
  onChange
}: {
  readonly mode: ChartMode
  readonly onChange: (mode: ChartMode) => void
}) {
  return (
    <View accessibilityRole="tablist" className="flex-row rounded-full bg-subtle p-0.5">
      {TABS.map(({ label, mode }) => (
        <Pressable
          key={mode}
          accessibilityRole="tab"
          aria-selected={mode === shown}
          hitSlop={{ top: 8, bottom: 8, left: 4, right: 4 }}
          onPress={() => onChange(mode)}
          className={joinClasses(
            "min-h-7 min-w-9 items-center justify-center rounded-full px-2.5",
            mode === shown && "bg-primary"
          )}
        >
          <AppText
            className={joinClasses(
              "font-orvel-medium text-xs",
              mode === shown ? "text-primary-foreground" : "text-foreground-muted"
            )}
          >
            {label}
          </AppText>
        </Pressable>
      ))}
    </View>
  )
}
