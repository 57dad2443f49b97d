import { useState } from "react"
import { View } from "react-native"
import { StewardText, type StewardTextProps } from "../../look/StewardText"
import { withWholeNumbers } from "../../rules/wholeNumbers"
import { CardDisclosure } from "./CardDisclosure"

/** How many characters fit into a line of a card on the narrowest phone. */
const CHARACTERS_A_LINE = 20

interface FoldedTextProps extends Omit<StewardTextProps, "children" | "numberOfLines"> {
  readonly text: string
  /** How many lines of a long text show until it is opened. */
  readonly lines: number
  readonly closeLabel?: string
}

/** A text of any length. The lawyer decides on what it says, so it is cut only where it can be opened in full. */
export function FoldedText({ closeLabel = "收起", lines, text, ...look }: FoldedTextProps) {
  const [isOpen, setIsOpen] = useState(false)
  const isLong = text.length > lines * CHARACTERS_A_LINE || text.split("\n").length > lines
  return (
    <View>
      <StewardText {...look} {...(isLong && !isOpen && { numberOfLines: lines })}>
        {withWholeNumbers(text)}
      </StewardText>
      {isLong && (
        <CardDisclosure
          label={isOpen ? closeLabel : "展开全部"}
          isOpen={isOpen}
          onPress={() => setIsOpen(!isOpen)}
        />
      )}
    </View>
  )
}
