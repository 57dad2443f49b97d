import type { ReactNode } from "react"
import { View } from "react-native"
import { AppText } from "../theme/text/AppText"

/** Stands before a name in a list of cases. Hidden from screen readers, which say the name. */
export function Tile({
  children,
  className = "bg-subtle-strong"
}: {
  readonly children?: ReactNode
  readonly className?: string
}) {
  return (
    <View
      accessibilityElementsHidden
      importantForAccessibility="no-hide-descendants"
      aria-hidden
      className={`h-10 w-10 items-center justify-center rounded-xl ${className}`}
    >
      {children}
    </View>
  )
}

/** The kind of a case, in one character. */
export function KindTile({ label }: { readonly label: string }) {
  return (
    <Tile>
      <AppText allowFontScaling={false} className="font-orvel-semibold text-[17px] text-foreground-secondary">
        {label}
      </AppText>
    </Tile>
  )
}
