import { ComposerBottomSheet } from "../../../theme/overlays/ComposerBottomSheet"
import { AppText } from "../../../theme/text/AppText"
import { LinkRow } from "../../../theme/views/rows/LinkRow"
import { RowGroup } from "../../../theme/views/rows/RowGroup"
import type { AnswerExporter } from "./answerExporter"
import { type ShareChoice, shareEntries } from "./shareChoices"

interface ShareSheetProps {
  readonly visible: boolean
  readonly exporter: AnswerExporter
  readonly onChoose: (choice: ShareChoice) => void
  readonly onClose: () => void
  /** Called once the sheet has gone, so that another window may open. */
  readonly onDismissed: () => void
}

/** Asks in which format an answer is to be shared. */
export function ShareSheet({ exporter, onChoose, ...sheet }: ShareSheetProps) {
  const entries = shareEntries(exporter.formats)
  return (
    <ComposerBottomSheet title="分享" {...sheet}>
      <RowGroup className="mt-3 mb-2">
        {entries.map(({ choice, label }) => (
          <LinkRow
            key={label}
            icon={choice.kind === "text" ? "text.bubble" : "doc.text"}
            label={label}
            onPress={() => onChoose(choice)}
          />
        ))}
      </RowGroup>
      {entries.length === 1 && (
        <AppText className="px-4 pb-2 text-center text-sm text-foreground-muted">
          {exporter.unavailable}
        </AppText>
      )}
    </ComposerBottomSheet>
  )
}
