import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from "react"
import { catchSecondTap } from "../../theme/presses/pressGuard"
import { useMidnight } from "../../theme/time/useNow"
import type { CodexArtifactTemplate } from "./directives/artifactTemplates"
import { finalReplies } from "./finalReplies"
import { makeRepliesStore, type Replies, RepliesContext } from "./repliesStore"
import type { AnswerExporter } from "./sharing/answerExporter"
import { answerMarkdown, answerShareText } from "./sharing/shareTexts"
import { useAnswerShare } from "./sharing/useAnswerShare"

export interface RepliesProviderProps {
  readonly conversationTitle: string
  readonly feed: ReadonlyArray<{
    readonly type: string
    readonly message?: OrchestrationMessage
    readonly hasPlan?: boolean
  }>
  /** The turn that is still at work. */
  readonly unsettledTurnId: string | null
  readonly exporter: AnswerExporter
  /** Has the agent try the last turn again. Null if it can't, or not now. */
  readonly onRetry?: (() => Promise<unknown>) | null
  readonly onUseTemplate?: ((template: CodexArtifactTemplate) => void) | undefined
  readonly children: ReactNode
}

/** Gives the replies of one feed what can be done with them. Mount a new one for another conversation. */
export function RepliesProvider({ children, ...props }: RepliesProviderProps) {
  const { conversationTitle, exporter, feed, onRetry = null, unsettledTurnId } = props
  const today = useMidnight()
  const [store] = useState(() => makeRepliesStore(today))
  const latest = useRef(props)
  useLayoutEffect(() => {
    latest.current = props
  })

  useLayoutEffect(() => {
    const messages = feed.flatMap(({ message }) => message ?? [])
    const plans = feed.flatMap(({ hasPlan, message }) => (hasPlan && message ? message.id : []))
    const finalIds = finalReplies(messages, unsettledTurnId, new Set(plans))
    const last = messages.findLast(({ role }) => role === "assistant")?.id
    const isRetryable = onRetry !== null && last !== undefined && finalIds.has(last)
    store.change({ finalIds, retryableId: isRetryable ? last : null })
  }, [feed, onRetry, store, unsettledTurnId])
  useLayoutEffect(() => store.change({ today }), [store, today])

  const [textOf] = useState(() => (messageId: string) => answerShareText(latest.current.feed, messageId))
  const markdownOf = (messageId: string) => answerMarkdown(latest.current.feed, messageId)
  const writtenAt = (messageId: string) =>
    latest.current.feed.find(({ message }) => message?.id === messageId)?.message?.createdAt ?? ""
  const { share, sheet } = useAnswerShare({
    store,
    textOf,
    markdownOf,
    writtenAt,
    conversationTitle,
    exporter
  })
  const shareNow = useRef(share)
  useLayoutEffect(() => {
    shareNow.current = share
  })

  const canUseTemplates = props.onUseTemplate !== undefined
  const replies = useMemo<Replies>(
    () => ({
      store,
      textOf,
      share: (messageId) => shareNow.current(messageId),
      retry: async () => {
        if (store.read().isRetrying) return
        store.change({ isRetrying: true })
        await latest.current.onRetry?.()
        store.change({ isRetrying: false })
        // The button stays until the new answer begins.
        catchSecondTap()
      },
      applyTemplate: canUseTemplates ? (template) => latest.current.onUseTemplate?.(template) : null
    }),
    [canUseTemplates, store, textOf]
  )
  return (
    <RepliesContext value={replies}>
      {children}
      {sheet}
    </RepliesContext>
  )
}
