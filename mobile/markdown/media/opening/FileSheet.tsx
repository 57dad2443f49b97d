import { ComposerBottomSheet } from "../../../theme/overlays/ComposerBottomSheet"
import { AppText } from "../../../theme/text/AppText"
import { LinkRow } from "../../../theme/views/rows/LinkRow"
import { RowGroup } from "../../../theme/views/rows/RowGroup"
import { mediaTitle, useMediaActions } from "../useMediaActions"
import type { OpenedFile } from "./openedFile"

interface FileSheetProps {
  readonly file: OpenedFile
  readonly visible: boolean
  readonly onClose: () => void
  readonly onDismissed: () => void
}

/** What can be done with a file that this app does not show itself. */
export function FileSheet({ file: { source }, ...sheet }: FileSheetProps) {
  const actions = useMediaActions(source)
  return (
    <ComposerBottomSheet title={source.name} {...sheet}>
      <AppText selectable className="px-2 pt-1 text-center text-sm text-foreground-muted">
        {source.reference?.kind === "file" && source.reference.relativePath !== undefined
          ? source.reference.relativePath
          : mediaTitle(source)}
      </AppText>
      <RowGroup className="mt-3 mb-2">
        {actions.toReversed().map(({ disabled, id, run, title }) => (
          <LinkRow
            key={id}
            icon={id === "save" ? "square.and.arrow.up" : "doc.on.doc"}
            label={title}
            disabled={disabled}
            onPress={run}
          />
        ))}
      </RowGroup>
    </ComposerBottomSheet>
  )
}
