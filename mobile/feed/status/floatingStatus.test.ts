import { expect, it } from "vitest"
import { connectionFloatingStatus } from "./floatingStatus"

const onReconnect = () => {}

it.each([
  ["connected", null, false, undefined],
  ["connected", null, true, "电脑正被另一部手机使用，点此切换"],
  ["connecting", null, false, "正在重新连接 办公室电脑…"],
  ["reconnecting", "网络不通", false, "连接失败，正在重试 办公室电脑…"],
  ["offline", null, false, "当前处于离线状态"],
  ["error", "版本太旧", false, "无法连接到 办公室电脑：版本太旧"],
  ["error", "", false, "无法连接到 办公室电脑"],
  ["available", null, false, "办公室电脑 未连接"]
] as const)("%s (%s, replaced: %s): %s", (connectionState, connectionError, replaced, label) => {
  const environmentLabel = "办公室电脑"
  const status = connectionFloatingStatus({
    connectionError,
    connectionState,
    environmentLabel,
    replaced,
    onReconnect
  })
  expect(status?.kind === "connection" ? status.label : undefined).toBe(label)
})
