import { AppText, type AppTextProps } from "./AppText"

export interface FittingTextProps extends AppTextProps {
  readonly numberOfLines: number
  /** The share of its size down to which the text shrinks; only then is it cut off. */
  readonly minimumFontScale: number
}

/** A text that becomes smaller where its lines have no room for it, such as an amount of money. */
export function FittingText(props: FittingTextProps) {
  return <AppText adjustsFontSizeToFit {...props} />
}
