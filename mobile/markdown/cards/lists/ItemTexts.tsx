import type { ReactNode } from "react"
import { View } from "react-native"
import { joinClasses } from "../../../theme/joinClasses"
import { RichInlineText } from "../RichCard"

export interface ItemTextsProps {
  readonly title: string
  readonly detail: string | null
  /** Draws the texts fainter, for something that is over. */
  readonly dimmed?: boolean
  /** Shown between title and detail. */
  readonly children?: ReactNode
}

export function ItemTexts({ children, detail, dimmed = false, title }: ItemTextsProps) {
  return (
    <View className={joinClasses("gap-0.5", dimmed && "opacity-60")}>
      <RichInlineText text={title} className="font-orvel-medium text-base" />
      {children}
      {detail !== null && <RichInlineText text={detail} className="text-sm text-foreground-secondary" />}
    </View>
  )
}
