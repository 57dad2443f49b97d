import { Fragment, useState } from "react"
import { useWindowDimensions, View } from "react-native"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { StewardText } from "../../look/StewardText"
import { scaledStewardText, useStewardTextScale } from "../../look/textScale"
import type { CardBody, CardRow } from "../../rules/cardView"
import { withWholeNumbers } from "../../rules/wholeNumbers"
import { CardDisclosure } from "../parts/CardDisclosure"
import { FoldedText } from "../parts/FoldedText"
import { QuoteBox } from "../parts/QuoteBox"

const LABEL_SIZE = 13
const MIN_LABEL_WIDTH = 34
const MOST_CHARACTERS = 6
/** Labels take no more than this: the lawyer decides on the values beside them. */
const MOST_FOR_LABELS = "40%"

/** All labels take the room of the longest, so that the values stand below one another. */
const useLabelWidth = (rows: ReadonlyArray<CardRow>): number => {
  const { baseFontSize } = useStewardTextScale()
  const { fontScale } = useWindowDimensions()
  const characters = Math.min(Math.max(...rows.map(({ label }) => label.length)), MOST_CHARACTERS)
  return Math.max(
    MIN_LABEL_WIDTH,
    Math.ceil(characters * scaledStewardText(LABEL_SIZE, baseFontSize).fontSize * fontScale) + 2
  )
}

function Row({ labelWidth, row }: { readonly row: CardRow; readonly labelWidth: number }) {
  const { detail, label, struck = false, value } = row
  return (
    <View className="gap-2 py-2">
      <View className="flex-row items-baseline gap-3">
        <StewardText
          size={LABEL_SIZE}
          color="fgMuted"
          style={{ width: labelWidth, maxWidth: MOST_FOR_LABELS, flexShrink: 0 }}
        >
          {label}
        </StewardText>
        <StewardText
          size={14.5}
          weight={struck ? "regular" : "medium"}
          color={struck ? "fgMuted" : "fgPrimary"}
          style={[{ flex: 1, minWidth: 0 }, struck && { textDecorationLine: "line-through" }]}
        >
          {withWholeNumbers(value)}
        </StewardText>
      </View>
      {detail !== undefined && (
        <QuoteBox>
          <FoldedText size={13.5} color="fgSecondary" lines={3} text={detail} />
        </QuoteBox>
      )}
    </View>
  )
}

/** What will be done, point by point. */
export function RowsSection({ body }: { readonly body: Extract<CardBody, { readonly type: "rows" }> }) {
  const palette = useStewardPalette()
  const [isOpen, setIsOpen] = useState(false)
  const { rest } = body
  const rows = isOpen ? [...body.rows, ...(rest?.rows ?? [])] : body.rows
  const labelWidth = useLabelWidth(rows)
  return (
    <QuoteBox>
      <View className="-my-1.5">
        {rows.map((row, index) => (
          <Fragment key={index}>
            {index > 0 && <View style={{ height: 1, backgroundColor: palette.borderHairline }} />}
            <Row row={row} labelWidth={labelWidth} />
          </Fragment>
        ))}
        {rest && (
          <CardDisclosure
            label={isOpen ? "收起" : rest.summary.value}
            isOpen={isOpen}
            onPress={() => setIsOpen(!isOpen)}
          />
        )}
      </View>
    </QuoteBox>
  )
}
