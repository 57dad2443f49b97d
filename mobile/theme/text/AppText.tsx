import type { ComponentProps } from "react"
import { Text } from "react-native"
import { joinClasses } from "../joinClasses"

export type AppTextProps = ComponentProps<typeof Text>

/** Every text of the app. A caller's class wins over the default font and colour. */
export function AppText({ className, ...props }: AppTextProps) {
  return <Text className={joinClasses("font-sans text-foreground", className)} {...props} />
}
