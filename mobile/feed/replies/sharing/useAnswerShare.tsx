import { type ReactNode, useState } from "react"
import { QUICK_EXPORT_FORMATS } from "../../../markdown/export/exportFormats"
import { useScreenWorks } from "../../../theme/navigation/useScreenWork"
import { useWhenLeft } from "../../../theme/navigation/useWhenLeft"
import type { RepliesStore } from "../repliesStore"
import type { AnswerExporter } from "./answerExporter"
import { exportAnswer, shareText } from "./shareAnswer"
import type { ShareChoice } from "./shareChoices"
import { ShareSheet } from "./ShareSheet"

interface Asked {
  readonly messageId: string
  readonly isVisible: boolean
  readonly choice: ShareChoice | null
}

interface AnswerShareInput {
  readonly store: RepliesStore
  readonly textOf: (messageId: string) => string
  readonly markdownOf: (messageId: string) => ReadonlyArray<string>
  readonly writtenAt: (messageId: string) => string
  readonly conversationTitle: string
  readonly exporter: AnswerExporter
}

/** Asks for the format of an answer and shares it. The caller has to render `sheet`. */
export const useAnswerShare = (
  input: AnswerShareInput
): { readonly share: (messageId: string) => void; readonly sheet: ReactNode } => {
  const { conversationTitle, exporter, markdownOf, store, textOf, writtenAt } = input
  const [asked, setAsked] = useState<Asked | null>(null)
  const works = useScreenWorks()
  useWhenLeft(() => {
    store.change({ shared: null })
    setAsked(null)
  })

  const carryOut = async ({ choice, messageId }: Asked, signal: AbortSignal) => {
    if (choice?.kind === "text") await shareText(textOf(messageId), conversationTitle, signal)
    if (choice?.kind === "export") {
      const { format } = choice
      const label = QUICK_EXPORT_FORMATS.find((each) => each.format === format)!.progressLabel
      store.change({ shared: { messageId, label } })
      await exportAnswer({
        messages: markdownOf(messageId),
        writtenAt: writtenAt(messageId),
        conversationTitle,
        format,
        exporter,
        signal
      })
      if (signal.aborted) return
    }
    store.change({ shared: null })
  }

  const share = (messageId: string) => {
    if (store.read().shared !== null) return
    store.change({ shared: { messageId, label: null } })
    setAsked({ messageId, isVisible: true, choice: null })
  }
  const sheet = asked && (
    <ShareSheet
      visible={asked.isVisible}
      exporter={exporter}
      onChoose={(choice) => setAsked({ ...asked, isVisible: false, choice })}
      onClose={() => setAsked({ ...asked, isVisible: false })}
      onDismissed={() => {
        setAsked(null)
        void works.run(
          asked.messageId,
          (signal) => carryOut(asked, signal),
          () => undefined
        )
      }}
    />
  )
  return { share, sheet }
}
