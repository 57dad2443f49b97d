import type { StewardInputAttachment } from "./inputAttachments"

export interface ComposerSituation {
  readonly text: string
  readonly attachments: ReadonlyArray<StewardInputAttachment>
  /** Its computer can be reached. */
  readonly online: boolean
  /** The steward is answering. */
  readonly running: boolean
  readonly sending: boolean
  readonly stopping: boolean
  readonly isChat: boolean
}

export type ComposerAction =
  | { readonly kind: "stop" | "send"; readonly label: string }
  /** Something is under way, and nothing can be pressed. */
  | { readonly kind: "busy"; readonly label: string; readonly stops?: true }
  /** There is nothing to send. */
  | { readonly kind: "none"; readonly label: string }

/** What the round button does: the first that applies. */
export const composerAction = (situation: ComposerSituation): ComposerAction => {
  const { attachments, isChat, online, running, sending, stopping, text } = situation
  if (running) {
    return stopping ? { kind: "busy", label: "正在停止", stops: true } : { kind: "stop", label: "停止生成" }
  }
  if (sending) return { kind: "busy", label: "正在发送" }
  // To a computer that is there, what waits is about to go.
  const isOnItsWay = ({ status }: StewardInputAttachment) =>
    status === "uploading" || (online && status === "waiting")
  if (attachments.some(isOnItsWay)) return { kind: "busy", label: "正在上传附件" }
  const hasContent = text.trim() !== "" || attachments.some(({ status }) => status !== "error")
  return { kind: hasContent && isChat ? "send" : "none", label: "发送" }
}
