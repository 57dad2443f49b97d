import type { ReactNode } from "react"
import { View } from "react-native"

/** A control that is only the look of another one around it: it takes no touches of its own. */
export function Face({ children }: { readonly children: ReactNode }) {
  return (
    <View pointerEvents="none" importantForAccessibility="no-hide-descendants">
      {children}
    </View>
  )
}
