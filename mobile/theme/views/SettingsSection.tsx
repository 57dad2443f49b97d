import type { ReactNode } from "react"
import { View } from "react-native"
import { joinClasses } from "../joinClasses"
import { Card } from "./Card"
import { SectionLabel } from "./SectionLabel"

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
      {title ? <SectionLabel title={title} /> : null}
      <Card className={card ? "" : "bg-transparent"}>{children}</Card>
    </View>
  )
}
