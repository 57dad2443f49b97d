import type { ReactNode } from "react"
import { View } from "react-native"
import { ComposerFieldRoom } from "./editor/ComposerField"
import { ComposerShell } from "./toolbar/ComposerShell"

interface ComposerRoomProps {
  readonly caseLine?: ReactNode
  /** Of the field. */
  readonly minHeight: number
}

/** The box of a composer, as high as it will be: nothing moves once it is known what stands in it. */
export const ComposerRoom = ({ caseLine, minHeight }: ComposerRoomProps) => (
  <ComposerShell caseLine={caseLine} onPressModel={() => undefined} action={<View className="h-9" />}>
    <ComposerFieldRoom minHeight={minHeight} />
  </ComposerShell>
)
