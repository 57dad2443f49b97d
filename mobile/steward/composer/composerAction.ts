import type { StewardVoicePhase } from "./dictation"
import type { StewardInputAttachment } from "./inputAttachments"

export interface ComposerSituation {
  readonly text: string
  readonly attachments: ReadonlyArray<StewardInputAttachment>
  /** True while a chosen file is being read. */
  readonly isPicking: boolean
  /** True if the steward's computer can be reached. */
  readonly online: boolean
  /** True while the steward is answering. */
  readonly running: boolean
  readonly sending: boolean
  readonly stopping: boolean
  readonly isChat: boolean
  readonly dictation: StewardVoicePhase["kind"]
}

export type ComposerAction =
  | { readonly kind: "stop" | "send"; readonly label: string }
  /** Something is under way, and nothing can be pressed. */
  | { readonly kind: "busy"; readonly label: string }
  /** The microphone, which is on or waits to be pressed. */
  | { readonly kind: "speak" | "listening"; readonly label: string }

/** What the round button does. The first rule that applies wins. */
export const composerAction = (situation: ComposerSituation): ComposerAction => {
  const { attachments, dictation, isChat, isPicking, online, running, sending, stopping, text } = situation
  // An answer can't be stopped once its computer is away. New messages are then queued, so the button sends.
  if (running && online) {
    return stopping ? { kind: "busy", label: "正在停止" } : { kind: "stop", label: "停止生成" }
  }
  if (sending) return { kind: "busy", label: "正在发送" }
  if (isPicking) return { kind: "busy", label: "正在读取文件" }
  // With its computer connected, a waiting attachment is uploaded in a moment.
  const isOnItsWay = ({ status }: StewardInputAttachment) =>
    status === "uploading" || (online && status === "waiting")
  if (attachments.some(isOnItsWay)) return { kind: "busy", label: "正在上传附件" }
  if (dictation === "recording") return { kind: "listening", label: "完成语音转写" }
  if (dictation === "transcribing") return { kind: "busy", label: "正在转写语音" }
  const hasContent = text.trim() !== "" || attachments.some(({ status }) => status !== "error")
  return hasContent && isChat ? { kind: "send", label: "发送" } : { kind: "speak", label: "语音输入" }
}
