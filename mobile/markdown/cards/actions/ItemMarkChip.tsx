import { View } from "react-native"
import type { BlockActionState } from "../host/richBlockHost"
import { BlockMarkChip } from "./BlockMarkChip"

/** The result of an action on an item, below the item's texts. */
export function ItemMarkChip({ state: { mark } }: { readonly state: BlockActionState }) {
  return (
    mark !== null && (
      <View className="mt-1.5 flex-row">
        <BlockMarkChip mark={mark} />
      </View>
    )
  )
}
