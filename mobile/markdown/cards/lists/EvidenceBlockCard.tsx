import { View } from "react-native"
import { AppText } from "../../../theme/text/AppText"
import { ROW_LINE, Rows } from "../../../theme/views/rows/RowGroup"
import type { EvidenceItem } from "../../blocks/kinds/evidence"
import { ItemActionRow } from "../actions/ItemActionRow"
import { ItemMarkChip } from "../actions/ItemMarkChip"
import type { CardProps, ItemProps } from "../cardProps"
import { useBlockAction } from "../host/richBlockHost"
import { RichCard, RichInlineText } from "../RichCard"

function RichTag({ children }: { readonly children: string | ReadonlyArray<string> }) {
  return (
    <View className="max-w-full self-start rounded-md bg-subtle px-1.5 py-0.5">
      <AppText className="text-xs text-foreground-secondary">{children}</AppText>
    </View>
  )
}

function EvidenceItemView({
  context,
  item: { form, name, note, place, purpose, status }
}: ItemProps<EvidenceItem>) {
  const state = useBlockAction(context, "evidence", place)
  return (
    <ItemActionRow
      title={name}
      action="evidence"
      state={state}
      onChoose={() => state.run()}
      className={`py-3 ${ROW_LINE}`}
    >
      <View className="gap-1">
        <View className="flex-row flex-wrap items-center gap-x-2 gap-y-1">
          <RichInlineText text={name} className="shrink font-orvel-medium text-base" />
          {form !== null && <RichTag>{form}</RichTag>}
        </View>
        {purpose !== null && (
          <RichInlineText
            text={purpose}
            prefix={<AppText className="text-sm text-foreground-muted">{"证明目的\u3000"}</AppText>}
            className="text-sm text-foreground-secondary"
          />
        )}
        {note !== null && <RichInlineText text={note} className="text-sm text-foreground-muted" />}
        {status !== null && <RichTag>质证：{status}</RichTag>}
      </View>
      <ItemMarkChip state={state} />
    </ItemActionRow>
  )
}

export function EvidenceBlockCard({ block, context }: CardProps<"evidence">) {
  return (
    <RichCard className="py-1">
      <Rows>
        {block.items.map((item, index) => (
          <EvidenceItemView key={index} item={item} context={context} />
        ))}
      </Rows>
    </RichCard>
  )
}
