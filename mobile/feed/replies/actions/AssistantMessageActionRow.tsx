import type { VeskoraRunReceipt } from "@quarnix/contracts/orchestration/messageMeta"
import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import { use, useState } from "react"
import { Pressable, View } from "react-native"
import { formatMarkTime } from "../../../markdown/blocks/markDisplay"
import { tick } from "../../../platform/screen/tick"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { AppText } from "../../../theme/text/AppText"
import { runReceiptPillLabel, runReceiptSummaryLabel } from "../citations/runReceipt"
import { RunReceiptSheet } from "../citations/RunReceiptSheet"
import { RepliesContext, useRepliesState } from "../repliesStore"
import { CopyReplyButton } from "./CopyReplyButton"
import { RowButton } from "./RowButton"

function ReceiptPill({ receipt, time }: { readonly receipt: VeskoraRunReceipt; readonly time: string }) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${time}，本次运行 ${runReceiptSummaryLabel(receipt)}`}
        accessibilityHint="查看运行明细"
        onPress={() => {
          tick()
          setIsOpen(true)
        }}
        className="ml-auto min-h-11 min-w-0 shrink flex-row items-center gap-1 pl-3.5 active:opacity-50"
      >
        <SymbolView name="cpu.chip" size={14} tintColorClassName="accent-icon-subtle" />
        <AppText numberOfLines={1} className="min-w-0 shrink text-xs text-foreground-muted tabular-nums">
          {runReceiptPillLabel(receipt)}
        </AppText>
        <SymbolView name="chevron.down" size={12} tintColorClassName="accent-icon-subtle" />
      </Pressable>
      <RunReceiptSheet receipt={receipt} visible={isOpen} onClose={() => setIsOpen(false)} />
    </>
  )
}

/** What can be done with an answer, and when it came. */
export function AssistantMessageActionRow({ message }: { readonly message: OrchestrationMessage }) {
  const { id, text, updatedAt, veskora } = message
  const replies = use(RepliesContext)
  const isAnyShared = useRepliesState(({ shared }) => shared !== null)
  const shared = useRepliesState((state) => (state.shared?.messageId === id ? state.shared : null))
  const isRetryable = useRepliesState(({ retryableId }) => retryableId === id)
  const isRetrying = useRepliesState((state) => state.isRetrying)
  const today = useRepliesState((state) => state.today)
  if (replies === null) return null
  const time = formatMarkTime(updatedAt, new Date(today))
  const isExporting = shared !== null && shared.label !== null
  // The answer may be no more than a file that the agent has made.
  const isWordless = text.trim() === "" && replies.textOf(id) === ""
  return (
    // The first icon stands below the first letter.
    <View className="-ml-3.5 flex-row flex-wrap items-center">
      <CopyReplyButton disabled={isWordless} textOf={() => replies.textOf(id)} />
      <RowButton
        icon="square.and.arrow.up"
        label="分享消息"
        busy={isExporting}
        disabled={isAnyShared || isWordless}
        onPress={() => replies.share(id)}
      />
      {isRetryable && (
        <RowButton
          icon="arrow.clockwise"
          label="重试回答"
          busy={isRetrying}
          onPress={() => void replies.retry()}
        />
      )}
      <AppText
        accessibilityLiveRegion="polite"
        numberOfLines={1}
        className="min-w-0 flex-1 px-2 text-xs text-foreground-muted"
      >
        {shared?.label}
      </AppText>
      {veskora?.runReceipt === undefined ? (
        <AppText className="text-xs text-foreground-muted tabular-nums">{time}</AppText>
      ) : (
        <ReceiptPill receipt={veskora.runReceipt} time={time} />
      )}
    </View>
  )
}
