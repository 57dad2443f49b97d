import { expect, it } from "vitest"
import { homeEmptyText } from "./homeEmptyText"

const paired = {
  isLoadingConnections: false,
  hasConnections: true,
  hasPendingShellSnapshot: false,
  connectionError: null
}
const silent = { ...paired, hasLoadedShellSnapshot: false }
const told = { ...paired, hasLoadedShellSnapshot: true, connectionState: "connected" } as const

it.each([
  [
    "nothing is paired",
    { ...silent, hasConnections: false, connectionState: "available" },
    0,
    "尚未连接电脑"
  ],
  ["the computer is being reached", { ...silent, connectionState: "connecting" }, 0, "正在连接电脑"],
  ["the computer has yet to send its list", { ...silent, connectionState: "connected" }, 0, "正在连接电脑"],
  [
    "the computer sleeps",
    { ...silent, connectionState: "reconnecting", connectionError: "网络不通" },
    0,
    "电脑不可用"
  ],
  ["the phone is offline", { ...silent, connectionState: "offline" }, 0, "当前处于离线状态"],
  ["a case has no conversation", told, 1, "还没有会话"],
  ["there is no case", told, 0, "未找到案件"]
] as const)("an empty list says what is missing when %s", (_, state, projectCount, title) => {
  expect(homeEmptyText(state, projectCount).title).toBe(title)
})
