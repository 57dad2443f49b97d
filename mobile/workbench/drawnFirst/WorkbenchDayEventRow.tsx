import { Pressable, View } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { CLOCK_COLUMN_WIDTH } from "../../theme/time/clockLabel"
import { isItemOverdue } from "../rules/tones"
import { ALL_DAY, startLabel, type WorkbenchItem } from "../rules/workbenchItems"
import { CaseLine } from "./CaseLine"

export function WorkbenchDayEventRow({
  item,
  onOpen,
  today
}: {
  readonly item: WorkbenchItem
  readonly today: string
  readonly onOpen: (item: WorkbenchItem) => void
}) {
  const { caseName, completed, tag, target, title } = item
  const { letterSize } = useAppearancePreferences()
  const time = startLabel(item) ?? ALL_DAY
  const isRed = !completed && (tag === "期限" || isItemOverdue(item, today))
  const text = item.subtitle || (caseName ?? "")
  return (
    <Pressable
      accessibilityRole={target === null ? "text" : "button"}
      accessibilityLabel={[`${time} ${tag}`, title, ...(text === "" ? [] : [text])].join("，")}
      disabled={target === null}
      onPress={() => onOpen(item)}
      className={joinClasses(
        "min-h-14 flex-row gap-3 border-b border-separator py-2.5 active:opacity-60",
        completed && "opacity-45"
      )}
    >
      <View className="gap-0.5" style={{ minWidth: letterSize * CLOCK_COLUMN_WIDTH }}>
        <AppText
          className={joinClasses("font-orvel-bold text-base tabular-nums", isRed && "text-danger-foreground")}
        >
          {time}
        </AppText>
        <AppText className="text-2xs text-foreground-muted">{tag}</AppText>
      </View>
      <View className="min-w-0 flex-1 gap-0.5">
        <AppText numberOfLines={2} className={joinClasses("text-base", completed && "line-through")}>
          {title}
        </AppText>
        <CaseLine item={item} text={text} />
      </View>
    </Pressable>
  )
}
