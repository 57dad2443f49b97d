import { expect, it } from "vitest"
import { projectThreadContentPresentation } from "./contentPresentation"

const NEVER_OPENED = { hasDetail: false, detailDeleted: false, detailError: null }

it.each([
  ["connected", null, "loading"],
  ["connecting", null, "loading"],
  ["reconnecting", null, "loading"],
  ["reconnecting", "电脑没有及时响应", "重新连接电脑以加载会话。"],
  ["offline", null, "连上网络后会自动加载会话。"],
  ["error", "电脑端版本太旧", "重新连接电脑以加载会话。"]
] as const)("a thread that was never opened, while %s (%s): %s", (phase, error, shown) => {
  const content = projectThreadContentPresentation({ ...NEVER_OPENED, connection: { phase, error } })
  expect(content.kind === "unavailable" ? content.detail : content.kind).toBe(shown)
})
