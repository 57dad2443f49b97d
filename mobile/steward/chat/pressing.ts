import { useAtomValue } from "@effect/atom-react/Hooks"
import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type {
  VeskoraAssistantDecision,
  VeskoraAssistantDecisionPatch
} from "@quarnix/contracts/product/assistantMethods"
import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { useDeferredValue } from "react"
import { isPhoneOffline, whenBack } from "../../connection/away"
import { onceAtATime, underWayAtom, useIsUnderWay } from "../../connection/underWay"
import { changeDraftAttachment } from "../../outbox/drafts/draftOperations"
import { showAlert } from "../../platform/screen/alerts"
import { haptics } from "../../platform/screen/haptics"
import { showTopToast } from "../../theme/overlays/topToast"
import type { StewardInputAttachment } from "../composer/inputAttachments"
import {
  answerAssistantCard,
  type AssistantCommandResult,
  cancelAssistantRun,
  decideAssistantCard,
  retryAssistantRun,
  runAssistantPatrol,
  sendAssistantPrompt
} from "../data/assistantCommands"
import { reachSoon } from "../data/stewardReach"
import { dismissNote, type DismissedNote, takeBackNote } from "../dismissed/dismissedNotes"

// What the buttons on the steward's screen do, and what the lawyer is told. Each function resolves to whether the action was
// accepted.

const tell = (title: string, message: string): false => {
  showAlert(title, message, [{ text: "好" }])
  return false
}

export const tellAway = (message: string): false =>
  tell(isPhoneOffline() ? PHONE_OFFLINE : "电脑暂未连接", message)

const feel = (felt: Promise<void>) => void felt.catch(() => undefined)

const prefixOf = (environmentId: string) => `steward:${environmentId}:`

/** Whether a command is under way for `id`: a card, a routine, a rule, or an action such as `SENDING`. */
export const useIsBusy = (environmentId: string, id: string): boolean => {
  const isBusy = useIsUnderWay(prefixOf(environmentId) + id)
  // The result may be drawn a moment later. Until then, the same button can't be pressed again.
  return useDeferredValue(isBusy) || isBusy
}

export const useIsAnythingBusy = (environmentId: string): boolean =>
  useAtomValue(underWayAtom, (names) => [...names].some((name) => name.startsWith(prefixOf(environmentId))))

const once = async (environmentId: string, id: string, work: () => Promise<boolean>): Promise<boolean> =>
  (await onceAtATime(prefixOf(environmentId) + id, work)) ?? false

/** Runs a command on one card, routine or rule, one at a time. Tells the lawyer if it fails. */
export const commandSteward = (
  environmentId: string,
  id: string,
  command: () => Promise<AssistantCommandResult>
): Promise<boolean> =>
  once(environmentId, id, async () => {
    const result = await command()
    if (!result.ok) return tell(result.title ?? "没有成功", result.message)
    if (result.queuedOffline) showTopToast(`已暂存，${whenBack()}自动执行`)
    feel(haptics.outcome("success"))
    return true
  })

export const decideCard = (
  environmentId: string,
  card: VeskoraAssistantCard,
  decision: VeskoraAssistantDecision,
  patch?: VeskoraAssistantDecisionPatch
): Promise<boolean> => {
  if (decision === "dismiss" && card.kind === "note_file") {
    dismissNote(environmentId, card)
    return Promise.resolve(true)
  }
  return commandSteward(environmentId, card.id, () =>
    decideAssistantCard({ environmentId, card, decision, patch })
  )
}

/** Tells the computer that a note was dismissed, once nobody can take that back. If it refuses, the note shows again. */
export const settleDismissed = (environmentId: string, note: DismissedNote): Promise<boolean> =>
  once(environmentId, note.id, async () => {
    const { commandId } = note
    const result = await decideAssistantCard({ environmentId, card: note, decision: "dismiss", commandId })
    takeBackNote(environmentId, note)
    return result.ok || tell(result.title ?? "没有成功", result.message)
  })

export const answerCard = (
  environmentId: string,
  card: VeskoraAssistantCard,
  optionIds: ReadonlyArray<string>,
  text: string | null
): Promise<boolean> =>
  commandSteward(environmentId, card.id, () => answerAssistantCard({ environmentId, card, optionIds, text }))

export const SENDING = "send"
export const STOPPING = "stop"
export const RETRYING = "retry"

export const askSteward = (
  environmentId: string,
  {
    attachments,
    isKept,
    projectId,
    text
  }: {
    readonly text: string
    readonly projectId: string | null
    readonly attachments: ReadonlyArray<StewardInputAttachment>
    readonly isKept: boolean
  },
  /** Called once the message is visible in the conversation. */
  onShown: () => void
): Promise<boolean> =>
  once(environmentId, SENDING, async () => {
    const { offlineSync, reachable, v2 } = await reachSoon(environmentId, attachments.length === 0)
    if (!reachable && attachments.some(({ status }) => status !== "error")) {
      return tellAway("带附件的消息需连上电脑后发送，纯文字可离线直接发给助理。")
    }
    if (!reachable && !offlineSync) return tellAway("当前与电脑端断开，请稍候重连后再发送。")
    if (!v2) return needsNewerComputer()
    // The computer has only just reconnected, so files may still be missing. Without them, the steward would answer about papers
    // that it has not seen.
    if (attachments.some(({ status }) => status === "waiting" || status === "uploading")) {
      return tell("附件还在上传", "传完后再发送。")
    }
    const uploads = attachments.filter(({ status }) => status === "ready")
    const attachmentIds = uploads.flatMap(({ remoteId }) => remoteId ?? [])
    if (text.trim() === "" && attachmentIds.length === 0) return false
    const brought = uploads.filter((upload) => upload.isWithSteward !== true)
    const noteBrought = (isWithSteward: boolean) => {
      for (const { localId } of brought)
        changeDraftAttachment(EnvironmentId.make(environmentId), localId, (upload) => ({
          ...upload,
          isWithSteward
        }))
    }
    noteBrought(true)
    const sending = sendAssistantPrompt({
      environmentId,
      text: text.trim(),
      attachmentIds,
      projectId,
      isKept
    })
    onShown()
    const result = await sending
    if (!result.ok) {
      if (result.isUnconfirmed === false) noteBrought(false)
      return tell(result.title ?? "发送失败", result.message)
    }
    if (result.queuedOffline) showTopToast(`已保存，${whenBack()}自动发给助理`)
    feel(haptics.impact("light"))
    return true
  })

export const needsNewerComputer = (): false =>
  tell("请升级电脑端", "当前连接的电脑版本较旧，升级梧岚桌面端后即可在手机直接对话。")

export const stopSteward = (environmentId: string): Promise<boolean> =>
  once(environmentId, STOPPING, async () => {
    if (!(await reachSoon(environmentId)).reachable)
      return tellAway("当前与电脑端断开，暂时无法停止电脑端运行。")
    feel(haptics.impact("medium"))
    const result = await cancelAssistantRun(environmentId)
    if (!result.ok) {
      return tell(
        result.title ?? "未能停止",
        result.message || "电脑端当前可能正在等待确认或提问项，请前往电脑端处理后重试。"
      )
    }
    showTopToast("已停止生成")
    feel(haptics.outcome("success"))
    return true
  })

export const retrySteward = (environmentId: string): Promise<boolean> =>
  once(environmentId, RETRYING, async () => {
    if (!(await reachSoon(environmentId)).reachable) return tellAway("当前与电脑端断开，请稍候重连后再重试。")
    feel(haptics.impact("light"))
    const result = await retryAssistantRun(environmentId)
    if (!result.ok) {
      return tell(
        result.title ?? "重试失败",
        result.message || "电脑端暂不支持重试，请升级桌面端或重新发送。"
      )
    }
    showTopToast("已重新发送给助理")
    return true
  })

/** Has the steward go through all open cases now. */
export const patrolNow = async (environmentId: string): Promise<boolean> => {
  if (!(await reachSoon(environmentId)).reachable) return tellAway("连上电脑后即可盘点在办案。")
  const isDone = await commandSteward(environmentId, "patrol", () => runAssistantPatrol(environmentId))
  if (isDone) showTopToast("已开始盘点在办案")
  return isDone
}
