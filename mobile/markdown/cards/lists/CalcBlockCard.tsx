import { View } from "react-native"
import { BlockFooterAction } from "../actions/BlockFooterAction"
import type { CardProps } from "../cardProps"
import { RichCard, RichCardTitle, RichInlineText } from "../RichCard"

const TABULAR = { fontVariant: ["tabular-nums" as const] }

/** An amount that has no room beside its label stands below it: broken in two it could be misread. */
export function CalcBlockCard({ block: { items, note, title, total }, context }: CardProps<"calc">) {
  return (
    <RichCard>
      {title !== null && <RichCardTitle className="mb-1">{title}</RichCardTitle>}
      {items.map(({ amount, formula, label }, index) => (
        <View
          key={index}
          className="flex-row flex-wrap items-start gap-x-3 border-b border-border-subtle py-2.5"
        >
          <View className="min-w-0 grow basis-[42%] gap-0.5">
            <RichInlineText text={label} className="font-orvel-medium text-base" />
            {formula !== null && <RichInlineText text={formula} className="text-sm text-foreground-muted" />}
          </View>
          <RichInlineText
            text={amount}
            style={TABULAR}
            className="ml-auto max-w-full text-right font-orvel-medium text-base"
          />
        </View>
      ))}
      {total !== null && (
        <View className="flex-row flex-wrap items-baseline gap-x-3 pt-3">
          <RichInlineText text={total.label} className="min-w-0 grow basis-[37%] font-orvel-bold text-base" />
          <RichInlineText
            text={total.amount}
            style={TABULAR}
            className="ml-auto max-w-full text-right font-orvel-bold text-xl"
          />
        </View>
      )}
      {note !== null && <RichInlineText text={note} className="mt-2 text-sm text-foreground-muted" />}
      <BlockFooterAction context={context} action="artifact" />
    </RichCard>
  )
}
