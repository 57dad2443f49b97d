import type { QuickAttachment } from "../attachments/quickAttachment"
import type { QuickChatModel } from "../service/listModels"

export interface QuickMessageBeingWritten {
  readonly text: string
  readonly attachments: ReadonlyArray<QuickAttachment>
  /** Whether a picture is being fetched from the camera or the library. */
  readonly isPicking: boolean
  /** Whether an answer is being written, or asked for. */
  readonly isRunning: boolean
  readonly model: QuickChatModel | null
  readonly isLoadingModels: boolean
  /** Why there is no model to choose from. */
  readonly modelsError: string | null
}

export interface QuickSendButton {
  /** The button's label, also for screen readers. It says why nothing can be sent. */
  readonly label: string
  /** What a press does; null where there is nothing to be done but wait, or write. */
  readonly action: "stop" | "send" | "choose-model" | null
}

/** The button beside the message always says why it does not send. */
export const quickSendButton = ({
  attachments,
  isLoadingModels,
  isPicking,
  isRunning,
  model,
  modelsError,
  text
}: QuickMessageBeingWritten): QuickSendButton => {
  if (isRunning) return { label: "停止本轮", action: "stop" }
  if (attachments.some(({ status }) => status === "recognizing")) return { label: "等识别完成", action: null }
  if (isPicking) return { label: "正在读取图片", action: null }
  if (model === null) {
    return isLoadingModels
      ? { label: "正在加载模型", action: null }
      : { label: modelsError ?? "请先选择模型", action: "choose-model" }
  }
  return { label: "发送", action: text.trim() === "" && attachments.length === 0 ? null : "send" }
}
