import type { ReactNode } from "react"
import { Pressable, Text, type TextStyle } from "react-native"
import { type PaperLook, type PaperRole, PICK_TINT } from "./paperLook"

// What a long pleading has a thousand of is made by functions: a component for each would double the time in which it
// opens.

/** An element that can be asked for its place on the screen. */
export interface Placed {
  readonly getBoundingClientRect: () => { readonly top: number; readonly height: number }
}

export interface PaperArea {
  readonly placedRef: (area: Placed | null) => void
  readonly isPicked: boolean
  /** Picks the block. Null while nothing can be picked. */
  readonly onPick: (() => void) | null
}

interface PaperAreaProps extends PaperArea {
  readonly children: ReactNode
}

/** A block that reports its place on the screen, and can be pressed. */
export const paperArea = ({ children, isPicked, onPick, placedRef }: PaperAreaProps): ReactNode => (
  <Pressable
    ref={placedRef}
    disabled={onPick === null}
    onPress={() => onPick?.()}
    {...(onPick !== null && { accessibilityRole: "button", accessibilityHint: "复制这一段" })}
    style={({ pressed }) => ({
      marginHorizontal: -6,
      paddingHorizontal: 6,
      borderRadius: 4,
      backgroundColor: isPicked || (pressed && onPick !== null) ? PICK_TINT : "transparent"
    })}
  >
    {children}
  </Pressable>
)

/** Wraps everything on the sheet. */
export const PaperBody = ({ children }: { readonly children: ReactNode }) => <>{children}</>

/** Blocks that a browser does not draw while they are far from the screen. Meanwhile they take `guessedHeight`. */
export const PaperGroup = ({
  children
}: {
  readonly guessedHeight: number
  readonly children: ReactNode
}) => <>{children}</>

interface PaperTextProps {
  readonly role: PaperRole
  /** Set where the text differs from others of its role. */
  readonly style?: TextStyle | undefined
  readonly children: ReactNode
}

export const paperText = ({ text }: PaperLook, { children, role, style }: PaperTextProps): ReactNode => {
  const isHeader = role === "title" || role === "heading"
  return (
    <Text {...(isHeader && { accessibilityRole: "header" })} style={[text[role], style]}>
      {children}
    </Text>
  )
}

/** A paragraph of body text, together with its `paperArea`. */
export const paperParagraph = (
  look: PaperLook,
  area: PaperArea,
  textAlign: "left" | "right",
  words: ReactNode
): ReactNode =>
  paperArea({
    ...area,
    children: paperText(look, {
      role: "body",
      style: textAlign === "right" ? { textAlign } : undefined,
      children: words
    })
  })

/** A part of a text with a style of its own. */
export const paperSpan = (key: number, style: TextStyle, words: string): ReactNode => (
  <Text key={key} style={style}>
    {words}
  </Text>
)
