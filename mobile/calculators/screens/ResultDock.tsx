import { View } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { FittingText } from "../../theme/text/FittingText"
import { ControlPill } from "../../theme/views/ControlPill"
import type { ResultBarModel } from "../scene"
import { wholeFigures } from "./wholeFigures"

const VALUE_SIZES = { large: "text-3xl", medium: "text-xl", small: "text-base" } as const

/** How many characters of body text have to fit beside the button; with less room it goes below. */
const LEAST_TEXT_WIDTH = 10

/** A number that fits into one line, even if smaller. Broken between two it would read as another one. */
const ONE_NUMBER = /^[-¥\d,.]{1,18}$/

const TABULAR = { fontVariant: ["tabular-nums" as const] }

/** The result as the form stands, or why there is none yet. Screen readers hear it change. */
export function ResultDock({
  model,
  onOpen
}: {
  readonly model: ResultBarModel
  readonly onOpen: () => void
}) {
  const { letterSize } = useAppearancePreferences()
  const ready = model.state === "ready"
  return (
    <View
      accessibilityLiveRegion="polite"
      className="flex-row flex-wrap items-center justify-end gap-x-3 gap-y-2 rounded-[24px] border border-border bg-card py-3 pr-3 pl-5 shadow-lg"
    >
      <View className="min-w-0 shrink grow" style={{ flexBasis: letterSize * LEAST_TEXT_WIDTH }}>
        {ready ? (
          <>
            <AppText numberOfLines={1} className="text-sm text-foreground-muted">
              {model.label}
            </AppText>
            <FittingText
              numberOfLines={model.valueSize === "large" || ONE_NUMBER.test(model.value) ? 1 : 2}
              minimumFontScale={0.7}
              style={TABULAR}
              className={joinClasses("font-orvel-bold web:break-keep", VALUE_SIZES[model.valueSize])}
            >
              {wholeFigures(model.value)}
            </FittingText>
            {model.warning ? (
              <AppText numberOfLines={3} className="mt-1 text-sm text-warning-foreground">
                {wholeFigures(model.warning)}
              </AppText>
            ) : null}
          </>
        ) : (
          <AppText
            numberOfLines={3}
            className={joinClasses(
              "text-base text-foreground-muted",
              model.state === "error" && "text-warning-foreground"
            )}
          >
            {model.text}
          </AppText>
        )}
      </View>
      <ControlPill
        variant="primary"
        label="明细"
        accessibilityLabel="查看明细"
        disabled={!ready}
        onPress={onOpen}
        className={joinClasses(!ready && "opacity-60")}
      />
    </View>
  )
}
