import type { VeskoraRunReceipt } from "@quarnix/contracts/orchestration/messageMeta"
import { ComposerBottomSheet } from "../../../theme/overlays/ComposerBottomSheet"
import { ComposerSheetScrollView } from "../../../theme/overlays/ComposerSheetScrollView"
import { RowGroup } from "../../../theme/views/rows/RowGroup"
import { ValueRow } from "../../../theme/views/rows/ValueRow"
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
        <RowGroup className="mt-3 mb-2">
          {runReceiptDetailRows(receipt).map(({ label, value }) => (
            <ValueRow key={label} label={label}>
              {value}
            </ValueRow>
          ))}
        </RowGroup>
      </ComposerSheetScrollView>
    </ComposerBottomSheet>
  )
}
