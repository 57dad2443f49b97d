import { View } from "react-native"
import { StewardCardSurface } from "../cards/parts/StewardCardSurface"
import { StewardText } from "../look/StewardText"
import { useStewardPalette } from "../look/stewardPalette"
import { useStewardTextScale } from "../look/textScale"
import { VESKORA_RADIUS } from "../look/tokens"
import { StewardMarkdown, type StewardMarkdownProps } from "./StewardMarkdown"

/** What the lawyer has said: as she wrote it, and not as markdown. */
export function LawyerBubble({ text }: { readonly text: string }) {
  const palette = useStewardPalette()
  const scale = useStewardTextScale()
  return (
    <View
      className="max-w-[74%] self-end"
      style={{
        paddingHorizontal: 15,
        paddingVertical: 10,
        borderRadius: VESKORA_RADIUS["3xl"],
        backgroundColor: palette.userBubble
      }}
    >
      <StewardText
        selectable
        color="userBubbleFg"
        style={{ fontSize: scale.bubbleFontSize, lineHeight: scale.bubbleLineHeight }}
      >
        {text}
      </StewardText>
    </View>
  )
}

const FENCE = "```"
const LONG = 140

/** A text with blocks or paragraphs gets more room than one sentence. */
const widthOf = (content: string): `${number}%` => {
  if (content.includes(FENCE)) return "90%"
  return content.includes("\n\n") || content.length > LONG ? "84%" : "80%"
}

/** What the steward says. */
export function StewardBubble(props: StewardMarkdownProps) {
  const width = widthOf(props.content)
  return (
    <StewardCardSurface
      variant="glass"
      radius={VESKORA_RADIUS.group}
      style={{ alignSelf: "flex-start", maxWidth: width, ...(width === "90%" && { width }) }}
      contentStyle={{ paddingHorizontal: 15, paddingVertical: 11 }}
    >
      <StewardMarkdown {...props} />
    </StewardCardSurface>
  )
}
