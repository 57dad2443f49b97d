import { View } from "react-native"
import { useAppearancePreferences } from "../../../theme/appearance/appearance"
import { DEFAULT_BASE_FONT_SIZE } from "../../../theme/appearance/fontScale"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { ROW_LINE, Rows } from "../../../theme/views/rows/RowGroup"
import type { TimelineItem } from "../../blocks/kinds/timeline"
import { ItemActionRow } from "../actions/ItemActionRow"
import { ItemMarkChip } from "../actions/ItemMarkChip"
import type { CardProps, ItemProps } from "../cardProps"
import { useBlockAction } from "../host/richBlockHost"
import { RichCard } from "../RichCard"
import { TONE_TEXT_CLASS } from "../tones"
import { ItemTexts } from "./ItemTexts"

/** Wide enough for a date in figures. */
const DATE_WIDTH = 96

/** An item's text stands below its date if it would have less room than this beside it. */
const LEAST_TEXT_WIDTH = 120

function TimelineItemView({ context, item: { date, detail, place, title, tone } }: ItemProps<TimelineItem>) {
  const state = useBlockAction(context, "fact", place)
  const { letterSize } = useAppearancePreferences()
  const scale = Math.max(1, letterSize / DEFAULT_BASE_FONT_SIZE)
  return (
    <ItemActionRow
      title={title}
      action="fact"
      state={state}
      onChoose={() => state.run()}
      className={`py-2.5 ${ROW_LINE}`}
    >
      <View className="flex-row flex-wrap gap-x-3">
        <AppText
          style={{ width: DATE_WIDTH * scale, fontVariant: ["tabular-nums"] }}
          className={joinClasses(
            "text-sm text-foreground-muted",
            tone === "risk" && TONE_TEXT_CLASS.red,
            tone === "done" && "opacity-60"
          )}
        >
          {date}
        </AppText>
        <View className="min-w-0 shrink grow" style={{ flexBasis: LEAST_TEXT_WIDTH * scale }}>
          <ItemTexts title={title} detail={detail} dimmed={tone === "done"} />
          <ItemMarkChip state={state} />
        </View>
      </View>
    </ItemActionRow>
  )
}

export function TimelineBlockCard({ block, context }: CardProps<"timeline">) {
  return (
    <RichCard className="py-1.5">
      <Rows>
        {block.items.map((item, index) => (
          <TimelineItemView key={index} item={item} context={context} />
        ))}
      </Rows>
    </RichCard>
  )
}
