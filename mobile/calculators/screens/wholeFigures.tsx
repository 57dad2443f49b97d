import type { ReactNode } from "react"
import { Text } from "react-native"

const FIGURE = /(\d{4}-\d{2}-\d{2}|-¥[\d,.]+)/

/**
 * A text whose dates and negative amounts never end one line and begin the next: without its minus sign a debt
 * reads as property. Browsers part both behind the hyphen; phones only the amount, which the word joiner holds. No
 * line of a calculation ends with its "×" or "=".
 */
export const wholeFigures = (text: string): ReactNode =>
  text.split(FIGURE).map((part, position) =>
    position % 2 === 0 ? (
      part.replace(/([×÷=]) /g, "$1\u00a0")
    ) : (
      <Text key={position} className="web:whitespace-nowrap">
        {part.replace("-¥", "-\u2060¥")}
      </Text>
    )
  )
