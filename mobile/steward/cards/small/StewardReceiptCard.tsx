import { Pressable, View } from "react-native"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { StewardText } from "../../look/StewardText"
import type { ReceiptTile } from "../../rules/cardView"
import { joined } from "../../rules/payload"
import { compactReceiptSettledLabel, isOnlyVerb } from "../../rules/receiptLabel"
import { DONE_MARK } from "../../rules/rows"
import { StewardCardSurface } from "../parts/StewardCardSurface"
import { PlainMark } from "./PlainMark"
import { StewardTile } from "./StewardTile"

interface StewardReceiptCardProps {
  readonly tile: ReceiptTile
  readonly title: string
  /** The result, such as "已完成". */
  readonly settledLabel: string
  readonly metaLeft: string | null
  readonly metaRight: string | null
  readonly busy: boolean
  readonly canUndo: boolean
  readonly onUndo: () => void
}

/** A card that is settled, with its result. */
export function StewardReceiptCard(props: StewardReceiptCardProps) {
  const { busy, canUndo, metaLeft, metaRight, onUndo, settledLabel, tile, title } = props
  const palette = useStewardPalette()
  const result = compactReceiptSettledLabel(title, settledLabel)
  const isPlain = isOnlyVerb(result)
  // Case and time are one text that can wrap: side by side, the case's name would be cut off with large letters.
  const meta = joined([metaLeft, metaRight])
  return (
    <StewardCardSurface
      radius={VESKORA_RADIUS.card}
      opacity={busy ? 0.6 : 1}
      contentStyle={{ flexDirection: "row", alignItems: "center", gap: 12, padding: 12 }}
    >
      {isPlain || tile.value !== DONE_MARK ? <StewardTile tile={tile} /> : <PlainMark symbol="doc.text" />}
      <View className="min-w-0 flex-1 gap-0.5">
        <StewardText size={15} weight="semibold">
          {title}
        </StewardText>
        {/* Case and time move to a line of their own if they don't fit beside the result. */}
        <View className="flex-row flex-wrap items-baseline gap-x-2">
          <StewardText
            size={12.5}
            weight="semibold"
            color={isPlain ? "ok" : "fgSecondary"}
            style={{ flexShrink: 1 }}
          >
            {result}
          </StewardText>
          {meta !== "" && (
            <StewardText size={12.5} color="fgMuted" tabular style={{ flexShrink: 1 }}>
              {meta}
            </StewardText>
          )}
        </View>
      </View>
      {canUndo && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`撤销：${title}`}
          disabled={busy}
          onPress={onUndo}
          className="min-h-11 min-w-11 items-center justify-center active:opacity-60"
          style={{ paddingHorizontal: 12, borderRadius: 999, backgroundColor: palette.cardBtnBg }}
        >
          <StewardText size={13} weight="medium" color="fgSecondary">
            撤销
          </StewardText>
        </Pressable>
      )}
    </StewardCardSurface>
  )
}
