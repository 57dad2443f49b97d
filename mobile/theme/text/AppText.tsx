import type { ComponentProps } from "react"
import { Text } from "react-native"
import { joinClasses } from "../joinClasses"

export type AppTextProps = ComponentProps<typeof Text> & {
  /** Of a heading: 1 for the one that names the whole page. */
  readonly "aria-level"?: 1 | undefined
}

/** Every text of the app. A caller's class wins over the default font and colour. */
export function AppText({ className, "aria-level": level, ...props }: AppTextProps) {
  return (
    <Text
      className={joinClasses("font-sans text-foreground", className)}
      {...(props.accessibilityRole === "header" && { "aria-level": level ?? 2 })}
      {...props}
    />
  )
}
