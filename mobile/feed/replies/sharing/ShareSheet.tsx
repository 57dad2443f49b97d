import { ComposerBottomSheet } from "../../../theme/overlays/ComposerBottomSheet"
import { AppText } from "../../../theme/text/AppText"
import { Card } from "../../../theme/views/Card"
import { SettingsRow } from "../../../theme/views/SettingsRow"
import type { AnswerExporter } from "./answerExporter"
import { type ShareChoice, shareEntries } from "./shareChoices"

interface ShareSheetProps {
  readonly visible: boolean
  readonly exporter: AnswerExporter
  readonly onChoose: (choice: ShareChoice) => void
  readonly onClose: () => void
  /** Another window may open now. */
  readonly onDismissed: () => void
}

/** As what an answer should leave the app. */
export function ShareSheet({ exporter, onChoose, ...sheet }: ShareSheetProps) {
  const entries = shareEntries(exporter.formats)
  return (
    <ComposerBottomSheet title="分享" {...sheet}>
      <Card className="mt-3 mb-2 rounded-2xl">
        {entries.map(({ choice, label }) => (
          <SettingsRow
            key={label}
            icon={choice.kind === "text" ? "text.bubble" : "doc.text"}
            label={label}
            onPress={() => onChoose(choice)}
          />
        ))}
      </Card>
      {entries.length === 1 && (
        <AppText className="px-4 pb-2 text-center text-sm text-foreground-muted">
          {exporter.unavailable}
        </AppText>
      )}
    </ComposerBottomSheet>
  )
}
