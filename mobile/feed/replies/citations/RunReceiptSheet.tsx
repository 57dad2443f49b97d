import type { VeskoraRunReceipt } from "@quarnix/contracts/orchestration/messageMeta"
import { View } from "react-native"
import { joinClasses } from "../../../theme/joinClasses"
import { ComposerBottomSheet } from "../../../theme/overlays/ComposerBottomSheet"
import { ComposerSheetScrollView } from "../../../theme/overlays/ComposerSheetScrollView"
import { AppText } from "../../../theme/text/AppText"
import { Card } from "../../../theme/views/Card"
import { runReceiptDetailRows } from "./runReceipt"

interface RunReceiptSheetProps {
  readonly receipt: VeskoraRunReceipt
  readonly visible: boolean
  readonly onClose: () => void
}

/** What the run behind an answer has used. */
export function RunReceiptSheet({ receipt, ...sheet }: RunReceiptSheetProps) {
  return (
    <ComposerBottomSheet title="本次运行" {...sheet}>
      <ComposerSheetScrollView className="shrink grow-0">
        <Card className="mt-3 mb-2 rounded-2xl">
          {runReceiptDetailRows(receipt).map(({ label, value }, index) => (
            <View
              key={label}
              className={joinClasses(
                "min-h-11 flex-row items-center gap-4 px-4 py-2",
                index > 0 && "border-t border-border-subtle"
              )}
            >
              <AppText className="text-base text-foreground-muted">{label}</AppText>
              <AppText selectable className="min-w-0 flex-1 text-right text-base tabular-nums">
                {value}
              </AppText>
            </View>
          ))}
        </Card>
      </ComposerSheetScrollView>
    </ComposerBottomSheet>
  )
}
