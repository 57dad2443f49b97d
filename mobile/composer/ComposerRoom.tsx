import type { ReactNode } from "react"
import { View } from "react-native"
import { useFieldSize } from "./editor/ComposerField"
import { ComposerShell } from "./toolbar/ComposerShell"

interface ComposerRoomProps {
  readonly caseLine?: ReactNode
  /** Why nothing can be written yet, where that is not over in a moment. */
  readonly children?: ReactNode
  /** Of the field. */
  readonly minHeight: number
}

/** The box of a composer, as high as it will be: nothing moves once it is known what stands in it. */
export function ComposerRoom({ caseLine, children, minHeight }: ComposerRoomProps) {
  const size = useFieldSize({ minHeight })
  return (
    <ComposerShell caseLine={caseLine} onPressModel={() => undefined} action={<View className="h-9" />}>
      <View style={{ minHeight: size.minHeight }}>{children}</View>
    </ComposerShell>
  )
}
