import { View } from "react-native"
import { AppText } from "../../theme/text/AppText"
import type { RichBlockKind } from "../blocks/blockKinds"
import { readBrokenBlock } from "../blocks/brokenBlock"
import { RichInlineText } from "./RichCard"

interface OmittedRichBlockNoteProps {
  readonly kind: RichBlockKind
  /** What the agent wrote into the block. */
  readonly source?: string
}

/** Stands in for a block that cannot be shown, with the words that are in it. */
export function OmittedRichBlockNote({ kind, source = "" }: OmittedRichBlockNoteProps) {
  const { lines, note } = readBrokenBlock(kind, source)
  return (
    <View className="my-1.5 w-full gap-1">
      <AppText selectable={false} className="text-sm text-foreground-muted">
        {note}
      </AppText>
      {lines.length > 0 && <RichInlineText selectable text={lines.join("\n")} className="text-base" />}
    </View>
  )
}
