import { View } from "react-native"
import { AppText } from "../../../theme/text/AppText"
import { withWholeReferences } from "../../../theme/text/wholeReferences"
import { ROW_LINE, Rows } from "../../../theme/views/rows/RowGroup"
import { type CitationItem, provisionName } from "../../blocks/kinds/citation"
import { citationOfficialText, isCitationCheckUnavailable } from "../../blocks/markDisplay"
import { ItemActionRow } from "../actions/ItemActionRow"
import { ItemMarkChip } from "../actions/ItemMarkChip"
import type { CardProps, ItemProps } from "../cardProps"
import { useBlockAction } from "../host/richBlockHost"
import { RichCard, RichInlineText } from "../RichCard"
import { OfficialTextDisclosure } from "./OfficialTextDisclosure"

function CitationItemView({ context, item }: ItemProps<CitationItem>) {
  const { article, law, note, place, text } = item
  const title = provisionName(item) || "法条"
  const state = useBlockAction(context, "verify-citation", place)
  const officialText = state.mark && citationOfficialText(state.mark)
  return (
    <View className={`gap-1 pt-1 pb-3 ${ROW_LINE}`}>
      <ItemActionRow
        title={title}
        accessibilityLabel={title}
        action="verify-citation"
        state={state}
        repeatLabel={state.mark && isCitationCheckUnavailable(state.mark) ? "重新核验" : undefined}
        onChoose={() => state.run()}
      >
        <AppText className="font-orvel-medium text-base">
          {law}
          {law !== "" && article !== "" && <AppText className="text-foreground-muted"> · </AppText>}
          <AppText className="font-orvel-bold">{withWholeReferences(article)}</AppText>
        </AppText>
      </ItemActionRow>
      {/* The wording stands below the row, not in it: a text that can be pressed cannot be copied in part. */}
      {text !== null && (
        <RichInlineText selectable text={text} className="border-l-2 border-border pl-3 text-base" />
      )}
      {officialText !== null && <OfficialTextDisclosure text={officialText} />}
      {note !== null && <RichInlineText text={note} className="text-sm text-foreground-secondary" />}
      <ItemMarkChip state={state} />
    </View>
  )
}

export function CitationBlockCard({ block, context }: CardProps<"citation">) {
  return (
    <RichCard className="py-1">
      <Rows>
        {block.items.map((item, index) => (
          <CitationItemView key={index} item={item} context={context} />
        ))}
      </Rows>
    </RichCard>
  )
}
