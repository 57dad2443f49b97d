import { View } from "react-native"
import { AppText } from "../../../theme/text/AppText"
import { ROW_LINE, Rows } from "../../../theme/views/rows/RowGroup"
import type { CardProps } from "../cardProps"
import { RichCard, RichInlineText } from "../RichCard"

export function SummaryBlockCard({ block }: CardProps<"summary">) {
  return (
    <RichCard className="py-1.5">
      <Rows>
        {block.items.map(({ hint, label, value }, index) => (
          <View key={index} className={`flex-row gap-3 py-2.5 ${ROW_LINE}`}>
            <AppText className="w-[34%] text-sm text-foreground-muted">{label}</AppText>
            <View className="min-w-0 flex-1 gap-0.5">
              <RichInlineText text={value} className="font-orvel-medium text-base" />
              {hint !== null && <RichInlineText text={hint} className="text-sm text-foreground-muted" />}
            </View>
          </View>
        ))}
      </Rows>
    </RichCard>
  )
}
