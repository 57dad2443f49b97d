import type { ComponentProps, ReactNode } from "react"
import { Text, View } from "react-native"
import { withTurningSignsSeen } from "../../platform/screen/turningSigns"
import { useAppearancePreferences } from "../appearance/appearance"
import { DEFAULT_BASE_FONT_SIZE } from "../appearance/fontScale"
import { joinClasses } from "../joinClasses"

export type AppTextProps = ComponentProps<typeof Text> & {
  /** The level of a heading: 1 for the one that names the whole page. */
  readonly "aria-level"?: 1 | undefined
}

/** A text may hold the name of a file or case with characters that reverse the letters after them. */
const safe = (children: ReactNode): ReactNode => {
  if (typeof children === "string") return withTurningSignsSeen(children)
  if (!Array.isArray(children)) return children
  const shown = children.map(safe)
  return shown.every((child, index) => child === children[index]) ? children : shown
}

/** Every text of the app. A caller's class wins over the default font and colour. */
export function AppText({ children, className, "aria-level": level, ...props }: AppTextProps) {
  return (
    <Text
      className={joinClasses("font-sans text-foreground", className)}
      {...(props.accessibilityRole === "header" && { "aria-level": level ?? 2 })}
      {...props}
    >
      {safe(children)}
    </Text>
  )
}

interface RowTextProps extends AppTextProps {
  /** How many lines there may be in letters of the usual size: two for names that often differ only at their end. */
  readonly lines?: number
}

/** A text of a row in a list: one line, and more where large letters need them. */
export function RowText({ lines = 1, ...props }: RowTextProps) {
  const { letterSize } = useAppearancePreferences()
  return <AppText numberOfLines={letterSize > DEFAULT_BASE_FONT_SIZE ? 3 : lines} {...props} />
}

interface RowTextWithEndProps {
  readonly children: string
  readonly end: string
  readonly className: string
}

/** A row's text with an end that stays whole: the text before that is cut instead. */
export function RowTextWithEnd({ children, className, end }: RowTextWithEndProps) {
  const { letterSize } = useAppearancePreferences()
  if (letterSize > DEFAULT_BASE_FONT_SIZE) {
    // If the end does not fit beside the text, it gets a line of its own. The dot between them stays with the text.
    const [, dot, last = end] = /^ (·) (.*)$/.exec(end) ?? []
    return (
      <View className="min-w-0 shrink flex-row flex-wrap gap-x-1.5">
        <RowText className={className}>{dot === undefined ? children : `${children}\u00a0${dot}`}</RowText>
        <RowText className={className}>{last}</RowText>
      </View>
    )
  }
  return (
    <View className="min-w-0 shrink flex-row">
      <RowText className={joinClasses("min-w-0 shrink", className)}>{children}</RowText>
      {/* A browser leaves out a blank that begins a line. */}
      <RowText className={joinClasses("max-w-[70%] shrink-0", className)}>
        {end.replace(/^ /, "\u00a0")}
      </RowText>
    </View>
  )
}
