import type { ReactNode } from "react"
import { View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { StewardCardSurface } from "../cards/parts/StewardCardSurface"
import { StewardText } from "../look/StewardText"
import { useStewardTextScale } from "../look/textScale"
import { StewardMarkdown, type StewardMarkdownProps } from "./StewardMarkdown"

function AttachedName({ name }: { readonly name: string }) {
  const palette = useStewardPalette()
  return (
    <View
      className="flex-row items-center gap-1.5"
      style={{
        maxWidth: 160,
        paddingHorizontal: 9,
        paddingVertical: 4,
        borderRadius: VESKORA_RADIUS.lg,
        backgroundColor: "rgba(255,255,255,0.13)"
      }}
    >
      <SymbolView name="paperclip" size={12} tintColor={palette.userBubbleFg} />
      <StewardText size={13} color="userBubbleFg" numberOfLines={1} style={{ flexShrink: 1 }}>
        {name}
      </StewardText>
    </View>
  )
}

interface LawyerBubbleProps {
  readonly text: string
  /** The names of the files that went along. */
  readonly attached?: ReadonlyArray<string>
}

/** A message of the lawyer. It is shown as typed, and not read as markdown. */
export function LawyerBubble({ attached = [], text }: LawyerBubbleProps) {
  const palette = useStewardPalette()
  const scale = useStewardTextScale()
  return (
    <View
      className="max-w-[74%] gap-2 self-end"
      style={{
        paddingHorizontal: 15,
        paddingVertical: 10,
        borderRadius: VESKORA_RADIUS["3xl"],
        backgroundColor: palette.userBubble
      }}
    >
      {attached.length > 0 && (
        <View className="flex-row flex-wrap gap-1.5">
          {attached.map((name, place) => (
            <AttachedName key={place} name={name} />
          ))}
        </View>
      )}
      {text !== "" && (
        <StewardText
          selectable
          color="userBubbleFg"
          style={{ fontSize: scale.bubbleFontSize, lineHeight: scale.bubbleLineHeight }}
        >
          {text}
        </StewardText>
      )}
    </View>
  )
}

const FENCE = "```"
const LONG = 140

/** A text with blocks or paragraphs gets more room than one sentence. */
export const stewardBubbleWidth = (content: string): `${number}%` => {
  if (content.includes(FENCE)) return "90%"
  return content.includes("\n\n") || content.length > LONG ? "84%" : "80%"
}

interface StewardBubbleProps extends StewardMarkdownProps {
  /** For a shortened message, the width that its whole text has. */
  readonly width?: `${number}%`
  /** The reason for the message, such as a patrol. Shown as a label. */
  readonly tag?: string | null
  /** Stands below the text. */
  readonly children?: ReactNode
}

/** What the steward says. */
export function StewardBubble({ children, tag = null, width: given, ...markdown }: StewardBubbleProps) {
  const width = given ?? stewardBubbleWidth(markdown.content)
  const palette = useStewardPalette()
  return (
    <StewardCardSurface
      variant="glass"
      radius={VESKORA_RADIUS.group}
      style={{ alignSelf: "flex-start", maxWidth: width, ...(width === "90%" && { width }) }}
      contentStyle={{ paddingHorizontal: 15, paddingVertical: 11, gap: 8 }}
    >
      {tag !== null && (
        <View
          className="max-w-full self-start"
          style={{
            paddingHorizontal: 10,
            paddingVertical: 3,
            borderRadius: VESKORA_RADIUS.pill,
            backgroundColor: palette.signalSoft
          }}
        >
          <StewardText size={12} weight="medium" color="signal" numberOfLines={1}>
            {tag}
          </StewardText>
        </View>
      )}
      <StewardMarkdown {...markdown} />
      {children}
    </StewardCardSurface>
  )
}
