import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { type ReactNode, useEffect, useLayoutEffect, useMemo, useRef, useState } from "react"
import { askAgain, useKnown } from "../../../connection/cachedQuery"
import { useEnvironmentServerConfig } from "../../../connection/environmentServers"
import { keptName } from "../../../kept/keptStore"
import { keptValues } from "../../../kept/keptValues"
import { showAlert } from "../../../platform/screen/alerts"
import { haptics } from "../../../platform/screen/haptics"
import { useIsSeen } from "../../../theme/navigation/useIsSeen"
import { showConfirmDialog } from "../../../theme/overlays/confirmDialog"
import { showTopToast } from "../../../theme/overlays/topToast"
import {
  BLOCK_ACTION_LABELS,
  blockActionFailureMessage,
  type BlockActionKind
} from "../../blocks/blockActions"
import { blockMarkLocalKey, parseBlockMarks } from "../../blocks/blockMarks"
import { computeChoiceFollowUps, type FollowedMessage } from "../../blocks/choice/choiceFollowUps"
import { MarkdownFilesProvider } from "../../media/MarkdownFilesProvider"
import { useOpenQuestions } from "../choice/ChoiceDock"
import { blockMarksAtom, requestBlockAction } from "./blockMethods"
import { type RichBlockHost, RichBlockHostContext } from "./richBlockHost"
import { makeRichBlockHostStore } from "./richBlockHostStore"

export interface RichBlockHostProviderProps {
  /** If no computer has this id, the cards offer no actions. */
  readonly environmentId: EnvironmentId
  readonly threadId: ThreadId
  readonly feed: ReadonlyArray<{
    readonly type: string
    readonly message?: FollowedMessage & { readonly createdAt: string }
  }>
  /** Messages that wait to be sent, in this order. */
  readonly queuedMessages: ReadonlyArray<{ readonly text: string }>
  /** Sends a message of the user and tells its id, or null where none was sent. */
  readonly onSendText?: ((text: string) => Promise<string | null>) | undefined
  readonly onAddThreadToProject?: (() => void) | undefined
  readonly children: ReactNode
}

const promptAddToProject = (onConfirm: (() => void) | undefined) => {
  const title = "先把会话加入案件"
  if (onConfirm === undefined) {
    showAlert(title, "这个操作要记到案件里，请先在电脑上把会话加入案件。")
    return
  }
  const message = "这个操作要记到案件里。加入案件后再点一次。"
  showConfirmDialog({ title, message, confirmText: "加入案件", onConfirm })
}

/** Gives the cards of one conversation what they need. Mount a new one for another conversation. */
export function RichBlockHostProvider(props: RichBlockHostProviderProps) {
  const { children, environmentId, feed, queuedMessages, threadId } = props
  const [store] = useState(makeRichBlockHostStore)
  const capabilities = useEnvironmentServerConfig(environmentId)?.environment.capabilities
  // Joined into a text, which stays equal when another setting of the computer changes: no card is drawn again for that.
  const offered = capabilities?.veskoraBlockActions?.actions.join("\0") ?? ""
  const canSendText = props.onSendText !== undefined

  const latest = useRef(props)
  useLayoutEffect(() => {
    latest.current = props
  })
  const isSeen = useIsSeen()
  const isInSight = useRef(false)
  useLayoutEffect(() => {
    isInSight.current = isSeen
    return () => void (isInSight.current = false)
  }, [isSeen])

  const messages = feed.flatMap(({ message }) => (message === undefined ? [] : [message]))
  const followUps = computeChoiceFollowUps(
    messages,
    queuedMessages.map(({ text }) => text)
  )
  useLayoutEffect(() => store.setFollowUps(followUps), [store, followUps])
  // The messages whose questions have been answered or passed over. None while a message waits: if that comes back to its
  // field, the questions are open again. Joined into a text, so that the effect does not run with each word of a reply.
  const passedQuestions = queuedMessages.length === 0 ? [...followUps.keys()].join("\0") : ""
  useEffect(() => {
    // Half-chosen answers to these questions can't be sent any more, and are no work that the user could lose.
    for (const messageId of passedQuestions.split("\0")) {
      keptValues.forget(keptName(environmentId, threadId, messageId))
    }
  }, [environmentId, passedQuestions, threadId])
  useOpenQuestions((messageId) => !followUps.has(messageId) && messages.some(({ id }) => id === messageId))

  const marksAtom = blockMarksAtom({ environmentId, input: { threadId } })
  // The marks are asked for every minute: a step that was put into the calendar at the computer must not look open here.
  const marks = useKnown([marksAtom], isSeen)[0]!.answer
  useEffect(() => {
    if (marks !== null) store.setServerMarks(parseBlockMarks(marks))
  }, [store, marks])

  const host = useMemo<RichBlockHost>(
    () => ({
      key: keptName(environmentId, threadId),
      store,
      blockActions: new Set(offered.split("\0")),
      canSendText,
      writtenAt: (messageId) => {
        const message = latest.current.feed.find((entry) => entry.message?.id === messageId)?.message
        const written = new Date(message?.createdAt ?? Number.NaN)
        return Number.isNaN(written.getTime()) ? new Date() : written
      },
      sendText: async (text) => (await latest.current.onSendText?.(text)) ?? null,
      runBlockAction: async (target, input) => {
        const response = await requestBlockAction(environmentId, {
          threadId,
          ...target,
          ...(input !== undefined && { input })
        })
        if (response.ok) {
          store.recordMark(blockMarkLocalKey(target), response.mark)
          // Asking again also stores this mark on the phone.
          void askAgain([marksAtom])
          haptics.outcome("success").catch(() => undefined)
        } else if (response.code === "no_project") {
          // While another conversation is open, the user would take this for a question about that one, and its client.
          if (isInSight.current) promptAddToProject(latest.current.onAddThreadToProject)
          else
            showTopToast(`没能${BLOCK_ACTION_LABELS[target.action as BlockActionKind]}：那条会话还不在案件里`)
        } else showTopToast(blockActionFailureMessage(response.code, response.reason))
      }
    }),
    [canSendText, environmentId, latest, marksAtom, offered, store, threadId]
  )
  return (
    <RichBlockHostContext value={host}>
      <MarkdownFilesProvider environmentId={environmentId} threadId={threadId}>
        {children}
      </MarkdownFilesProvider>
    </RichBlockHostContext>
  )
}
