import type { ReactNode } from "react"
import { View } from "react-native"
import { AppText } from "../text/AppText"
import { Card } from "./Card"

/** A titled group of rows. They lie on the screen itself unless a card is asked for. */
export function SettingsSection({
  title,
  card = false,
  children
}: {
  readonly title?: string | undefined
  readonly card?: boolean | undefined
  readonly children: ReactNode
}) {
  return (
    <View className="gap-2">
      {title ? (
        <AppText accessibilityRole="header" className="px-2 font-orvel-medium text-sm text-foreground-muted">
          {title}
        </AppText>
      ) : null}
      <Card className={card ? "" : "bg-transparent"}>{children}</Card>
    </View>
  )
}
