import type { ViewProps } from "react-native"
import { View } from "react-native"
import { joinClasses } from "../joinClasses"

/** A card for things that belong together. Rows in it reach from edge to edge. */
export function Card({ className, ...props }: ViewProps & { readonly className?: string | undefined }) {
  return (
    <View
      {...props}
      className={joinClasses("overflow-hidden rounded-[24px] border-continuous bg-card", className)}
    />
  )
}
