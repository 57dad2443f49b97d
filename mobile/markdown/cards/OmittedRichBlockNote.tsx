import { AppText } from "../../theme/text/AppText"
import { omittedRichBlockNoteText, type RichBlockKind } from "../blocks/blockKinds"

/** Stands in for a block that cannot be shown. */
export function OmittedRichBlockNote({ kind }: { readonly kind: RichBlockKind }) {
  return (
    <AppText selectable={false} className="my-1.5 w-full text-sm text-foreground-muted">
      {omittedRichBlockNoteText(kind)}
    </AppText>
  )
}
