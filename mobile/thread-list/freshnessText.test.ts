import { expect, it } from "vitest"
import { freshnessText } from "./freshnessText"

const NOW = Date.parse("2026-12-23T10:00:00.000Z")
const expired = "这台手机的连接凭据已失效，请在电脑「设置 → 手机协同」里重新添加手机。"

it.each([
  ["the phone is offline", "offline", null, "当前处于离线状态，显示的是2小时前的内容"],
  ["the computer no longer takes the phone", "error", expired, `${expired}显示的是2小时前的内容`],
  ["another phone has it", "error", "电脑被占用", "电脑被占用，显示的是2小时前的内容"],
  ["the computer sleeps", "reconnecting", "网络不通", "电脑未连接，显示的是2小时前的内容"]
] as const)("an old list says why it is old: %s", (_, connectionState, connectionError, text) => {
  const shells = {
    hasSnapshot: true,
    isWhole: true,
    hasCachedShell: true,
    hasLiveShell: false,
    hasSynchronizingShell: false,
    // Nothing had changed for a month when the computer went away.
    latestSnapshotUpdatedAt: "2026-11-23T08:00:00.000Z",
    firstError: null
  }
  const contact = "2026-12-23T08:00:00.000Z"
  expect(freshnessText(shells, { connectionState, connectionError }, contact, NOW)).toBe(text)
  const unnoted = freshnessText(shells, { connectionState, connectionError }, null, NOW)
  expect(unnoted).toBe(text.replace("2小时前", "本机保存"))
  const live = { ...shells, hasLiveShell: true }
  expect(freshnessText(live, { connectionState, connectionError }, contact, NOW)).toBeNull()
})

it("conversations of one computer do not pass for all while another's are on their way", () => {
  const shells = {
    hasSnapshot: true,
    isWhole: false,
    hasCachedShell: false,
    hasLiveShell: true,
    hasSynchronizingShell: true,
    latestSnapshotUpdatedAt: null,
    firstError: null
  }
  const connected = { connectionState: "connected", connectionError: null } as const
  expect(freshnessText(shells, connected, null, NOW)).toBe("还有电脑的会话正在加载")
})
