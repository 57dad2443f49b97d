import type { ReactNode } from "react"
import { View } from "react-native"
import { useFieldSize } from "./editor/ComposerField"
import { ComposerShell } from "./toolbar/ComposerShell"

interface ComposerRoomProps {
  readonly caseLine?: ReactNode
  /** The least height of the message field. */
  readonly minHeight: number
}

/** The empty box of a composer, shown until its contents are known. It has its later height, so that nothing moves then. */
export function ComposerRoom({ caseLine, minHeight }: ComposerRoomProps) {
  const size = useFieldSize({ minHeight })
  return (
    <ComposerShell caseLine={caseLine} onPressModel={() => undefined} action={<View className="h-9" />}>
      <View style={{ minHeight: size.minHeight }} />
    </ComposerShell>
  )
}
