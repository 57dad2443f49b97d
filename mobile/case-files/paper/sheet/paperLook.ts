import { createContext, use } from "react"
import type { TextStyle } from "react-native"
import { DEFAULT_BASE_FONT_SIZE } from "../../../theme/appearance/fontScale"
import type { SerifLook } from "../../../theme/serif/serifLook"

/** Lengths of the sheet at the app's usual text size. */
export const PAPER = {
  fontSize: 13.5,
  lineHeight: 27,
  ink: "#111111",
  paddingTop: 34,
  paddingX: 28,
  paddingBottom: 60,
  radius: 6,
  titleSize: 21,
  titleSpacing: 10.5,
  titleGap: 22,
  headingGap: 10,
  /** Distance between the sheet and the edges of the window. */
  marginX: 10
} as const

/** Background of a picked block. */
export const PICK_TINT = "rgba(37, 99, 235, 0.08)"

/** Background of the page behind the sheet. The sheet itself is white in dark mode, too. */
export const paperPageColor = (isDark: boolean): string => (isDark ? "#2a2a2a" : "#f7f7f7")

export type PaperRole = "title" | "heading" | "body" | "quote" | "code" | "cell" | "headCell"

export interface PaperLook {
  readonly text: Readonly<Record<PaperRole, TextStyle>>
  readonly semibold: TextStyle
  /** By how much a list within a list is moved in: two characters. */
  readonly step: number
}

export const paperLook = ({ regular, semibold }: SerifLook, baseFontSize: number): PaperLook => {
  const scale = baseFontSize / DEFAULT_BASE_FONT_SIZE
  const sized = (fontSize: number, lineHeight: number) => ({
    fontSize: fontSize * scale,
    lineHeight: lineHeight * scale
  })
  const body = { ...regular, ...sized(PAPER.fontSize, PAPER.lineHeight), color: PAPER.ink }
  const cell = { ...body, ...sized(12.5, 20) }
  const letterSpacing = PAPER.titleSpacing * scale
  return {
    semibold,
    step: PAPER.fontSize * scale * 2,
    text: {
      title: {
        ...body,
        ...semibold,
        ...sized(PAPER.titleSize, 32),
        letterSpacing,
        // The last letter is followed by letter spacing, too. As much room before the first one centres the title.
        paddingLeft: letterSpacing,
        textAlign: "center",
        marginBottom: PAPER.titleGap
      },
      heading: { ...body, ...semibold, marginTop: PAPER.headingGap },
      body,
      quote: { ...body, color: "#444444" },
      code: { ...body, ...sized(11.5, 18), fontFamily: "monospace" },
      cell,
      headCell: { ...cell, ...semibold }
    }
  }
}

export const PaperLookContext = createContext<PaperLook | null>(null)

export const usePaperLook = (): PaperLook => {
  const look = use(PaperLookContext)
  if (look === null) throw new Error("Paper is drawn within its sheet")
  return look
}
