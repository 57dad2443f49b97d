import { View } from "react-native"
import { AppText } from "../../../theme/text/AppText"
import type { BlockActionKind } from "../../blocks/blockActions"
import { type RichBlockContext, useBlockAction } from "../host/richBlockHost"
import { BlockActionPill } from "./BlockActionPill"
import { BlockMarkChip } from "./BlockMarkChip"

/** Takes the pill's place while the reply is being written, so that nothing below moves when the pill comes. */
function RoomForPill() {
  return (
    <View className="mt-3 py-[7px]">
      <AppText className="text-xs"> </AppText>
    </View>
  )
}

/** The action for a whole card, at its foot. Once it is done, its result stands there instead. */
export function BlockFooterAction({
  context,
  action
}: {
  readonly context: RichBlockContext
  readonly action: BlockActionKind
}) {
  const { available, busy, mark, offered, run } = useBlockAction(context, action)
  if (mark === null && !available) return offered ? <RoomForPill /> : null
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
