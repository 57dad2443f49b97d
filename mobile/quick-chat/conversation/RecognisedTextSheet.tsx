import type { QuickTurnAttachment } from "@quarnix/contracts/ai/quickConversation"
import { ComposerBottomSheet } from "../../theme/overlays/ComposerBottomSheet"
import { ComposerSheetScrollView } from "../../theme/overlays/ComposerSheetScrollView"
import { AppText } from "../../theme/text/AppText"
import { copyTextWithHaptic } from "../../theme/text/copyText"
import { Button } from "../../theme/views/Button"

/** What was read in an attachment, and is all that the model knows of it. */
export function RecognisedTextSheet({
  attachment: { name, ocrText = "" },
  onClose,
  onDismissed,
  visible
}: {
  readonly attachment: QuickTurnAttachment
  readonly visible: boolean
  readonly onClose: () => void
  readonly onDismissed: () => void
}) {
  return (
    <ComposerBottomSheet
      visible={visible}
      title={name || "识别全文"}
      onClose={onClose}
      onDismissed={onDismissed}
    >
      <ComposerSheetScrollView className="shrink grow-0 pt-3">
        <AppText selectable className="px-1 pb-4 text-base leading-relaxed">
          {ocrText || "没有识别出文字"}
        </AppText>
      </ComposerSheetScrollView>
      {ocrText !== "" && (
        <Button
          label="复制全文"
          look="quiet"
          onPress={() => copyTextWithHaptic(ocrText, { target: "识别文字" })}
        />
      )}
    </ComposerBottomSheet>
  )
}
