import { View } from "react-native"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { ROW_LINE, Rows } from "../../../theme/views/rows/RowGroup"
import { matrixRowSections } from "../../blocks/kinds/matrix"
import type { ItemTone } from "../../blocks/tones"
import type { CardProps } from "../cardProps"
import { RichCard, RichInlineText } from "../RichCard"
import { TONE_TINT_CLASS } from "../tones"

const TINTS: Readonly<Record<ItemTone, string | null>> = {
  default: null,
  risk: TONE_TINT_CLASS.red,
  done: TONE_TINT_CLASS.green
}

export function MatrixBlockCard({ block }: CardProps<"matrix">) {
  return (
    <RichCard className="overflow-hidden px-0 py-0">
      <Rows>
        {matrixRowSections(block).map(({ fields, heading, tone }, index) => (
          <View key={index} className={joinClasses("gap-1 px-4 py-3", ROW_LINE, TINTS[tone])}>
            <RichInlineText text={heading} className="font-orvel-medium text-base" />
            {fields.map(({ label, value }, field) => (
              <RichInlineText
                key={field}
                text={value}
                prefix={<AppText className="text-sm text-foreground-muted">{label}：</AppText>}
                className="text-sm"
              />
            ))}
          </View>
        ))}
      </Rows>
    </RichCard>
  )
}
