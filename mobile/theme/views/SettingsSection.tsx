import type { ReactNode } from "react"
import { View } from "react-native"
import { joinClasses } from "../joinClasses"
import { Card } from "./Card"
import { GroupTitle } from "./GroupTitle"

/** A titled group of rows. They lie on the screen itself unless a card is asked for. */
export function SettingsSection({
  title,
  card = false,
  className,
  children
}: {
  readonly title?: string | undefined
  readonly card?: boolean | undefined
  readonly className?: string | undefined
  readonly children: ReactNode
}) {
  return (
    <View className={joinClasses("gap-2", className)}>
      {title ? <GroupTitle title={title} /> : null}
      <Card className={card ? "" : "bg-transparent"}>{children}</Card>
    </View>
  )
}
