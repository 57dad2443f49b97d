import { ActivityIndicator, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import type { ExportProgress } from "./imageProcessing"

interface Step {
  readonly label: string
  readonly state: "done" | "active" | "pending"
}

/** Some computers do not say how far they are. */
export const exportSteps = (progress: ExportProgress | null): ReadonlyArray<Step> => {
  const { done, total } = progress ?? { done: 0, total: 0 }
  const isLaidOut = total > 0 && done >= total
  const page = total > 0 && !isLaidOut ? `，第 ${done + 1} / ${total} 页` : ""
  return [
    { label: "交给电脑", state: "done" },
    { label: `排版${page}`, state: isLaidOut ? "done" : "active" },
    { label: "存进案件", state: isLaidOut ? "active" : "pending" }
  ]
}

export function ExportSteps({ progress }: { readonly progress: ExportProgress | null }) {
  return (
    <View accessibilityLiveRegion="polite" className="gap-2 py-1">
      {exportSteps(progress).map(({ label, state }) => (
        <View key={label} className="flex-row items-center gap-3">
          <View className="w-5 items-center">
            {state === "active" ? (
              <ActivityIndicator size="small" />
            ) : (
              <SymbolView
                name={state === "done" ? "checkmark.circle.fill" : "clock"}
                size={18}
                tintColorClassName={state === "done" ? "accent-icon" : "accent-icon-subtle"}
              />
            )}
          </View>
          <AppText className={joinClasses("text-base", state === "pending" && "text-foreground-muted")}>
            {label}
          </AppText>
        </View>
      ))}
      <AppText className="text-sm text-foreground-muted">生成期间请别离开这一页。</AppText>
    </View>
  )
}
