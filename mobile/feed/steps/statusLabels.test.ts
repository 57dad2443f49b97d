import { expect, it } from "vitest"
import { workLogRowAccessibilityLabel } from "./statusLabels"

it.each([
  ["检索案例", { icon: "search", status: "failure" }, "检索案例，工具调用失败"],
  ["模型服务中断了一次。", { icon: "alert", status: "failure" }, "模型服务中断了一次。"],
  ["读取文件。", { icon: "file", status: "neutral", unfinished: true }, "读取文件，本轮已结束，该步骤未完成"]
] as const)("%s (%o) is spoken as %s", (label, row, expected) => {
  expect(workLogRowAccessibilityLabel(label, row as never)).toBe(expected)
})
