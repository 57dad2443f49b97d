import { expect, it } from "vitest"
import type { QuickAttachment } from "../attachments/quickAttachment"
import type { QuickChatModel } from "../service/listModels"
import { quickSendButton } from "./quickSendButton"

const ready = {
  text: "问",
  attachments: [] as ReadonlyArray<QuickAttachment>,
  isPicking: false,
  isRunning: false,
  model: { id: "m" } as QuickChatModel | null,
  isLoadingModels: false,
  modelsError: null as string | null
}
const recognizing = [{ status: "recognizing" } as QuickAttachment]

it.each([
  ["all is ready", {}, "发送", "send"],
  ["there is nothing to send", { text: " " }, "发送", null],
  [
    "only a file is there",
    { text: "", attachments: [{ status: "empty" } as QuickAttachment] },
    "发送",
    "send"
  ],
  ["a file is still read", { attachments: recognizing }, "等识别完成", null],
  ["an answer is written meanwhile", { attachments: recognizing, isRunning: true }, "停止本轮", "stop"],
  ["the models are on their way", { model: null, isLoadingModels: true }, "正在加载模型", null],
  ["there is no model", { model: null, modelsError: "没有网络" }, "没有网络", "choose-model"]
])("when %s", (_, change, label, action) => {
  expect(quickSendButton({ ...ready, ...change })).toEqual({ label, action })
})
