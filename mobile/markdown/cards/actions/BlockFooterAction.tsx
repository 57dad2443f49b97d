import { View } from "react-native"
import type { BlockActionKind } from "../../blocks/blockActions"
import { type RichBlockContext, useBlockAction } from "../host/richBlockHost"
import { BlockActionPill } from "./BlockActionPill"
import { BlockMarkChip } from "./BlockMarkChip"

/** What can be done with a card as a whole, at its foot. Once it is done, only what came of it. */
export function BlockFooterAction({
  context,
  action
}: {
  readonly context: RichBlockContext
  readonly action: BlockActionKind
}) {
  const { available, busy, mark, run } = useBlockAction(context, action)
  if (mark === null && !available) return null
  return (
    <View className="mt-3 flex-row flex-wrap items-center justify-end gap-2">
      {mark === null ? (
        <BlockActionPill action={action} busy={busy} onPress={() => run()} />
      ) : (
        <BlockMarkChip mark={mark} />
      )}
    </View>
  )
}
