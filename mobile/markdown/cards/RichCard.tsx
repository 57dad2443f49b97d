import type { ReactNode } from "react"
import { Text, View } from "react-native"
import { withTurningSignsSeen } from "../../platform/screen/turningSigns"
import { joinClasses } from "../../theme/joinClasses"
import { AppText, type AppTextProps } from "../../theme/text/AppText"
import { splitInlineMarks } from "../blocks/inlineMarks"

// What all cards in a reply are made of.

interface PartProps {
  readonly className?: string | undefined
  readonly children: ReactNode
}

/** The frame of a card. It is as wide as the text around the card, whatever is in it. */
export function RichCard({
  accessibilityLabel,
  className,
  children
}: PartProps & { readonly accessibilityLabel?: string | undefined }) {
  return (
    <View
      {...(accessibilityLabel !== undefined && { role: "group", accessibilityLabel })}
      className={joinClasses(
        "my-1.5 w-full min-w-0 rounded-[20px] border border-border bg-card px-4 py-3.5",
        className
      )}
    >
      {children}
    </View>
  )
}

export function RichCardTitle({ className, children }: PartProps) {
  return <AppText className={joinClasses("font-orvel-bold text-base", className)}>{children}</AppText>
}

/** A text with bold and code in it. `prefix` stands before it on the same line. */
export function RichInlineText({
  text,
  prefix,
  ...props
}: Omit<AppTextProps, "children"> & { readonly text: string; readonly prefix?: ReactNode }) {
  return (
    <AppText {...props}>
      {prefix}
      {splitInlineMarks(withTurningSignsSeen(text)).map(({ kind, value }, index) =>
        kind === "text" ? (
          value
        ) : (
          <Text
            key={index}
            className={kind === "strong" ? "font-orvel-bold" : "font-mono text-adaptive-blue-600-400"}
          >
            {value}
          </Text>
        )
      )}
    </AppText>
  )
}
