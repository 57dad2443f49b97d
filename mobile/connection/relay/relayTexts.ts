import { DEVICE_NOT_ONLINE, RELAY_ENDED } from "@quarnix/contracts/relay/relaySocket"

// What the user is told of the relay. While a computer is paired, the same reason can ask for something else than
// later, when the app connects again by itself.

interface RelayClose {
  readonly code: number
  readonly reason: string
}

const NOT_ONLINE = "电脑不在线，或手机和电脑登录的不是同一个梧岚账号。请确认电脑上的梧岚已打开并登录。"
const INTERRUPTED = "和电脑的连接中断了，正在重新连接…"

const ALWAYS = {
  device_not_online: NOT_ONLINE,
  token_expired: "登录已过期，请重新登录。",
  token_invalid: "登录已过期，请重新登录。",
  user_blocked: "账号已停用。",
  too_many_connections: "连接太频繁，请稍后再试。",
  not_paired: "这部手机还没有和电脑配对，请重新扫码。"
}

/** A `Map`, because a reason comes from outside, and may be a word like "constructor". */
const texts = (byReason: Readonly<Record<string, string>>) => new Map(Object.entries(byReason))

const CLOSED = texts({ ...ALWAYS, hello_timeout: "连接超时，正在重新连接…" })

/**
 * Reasons that only count if the relay gives them, or if the phone's own heartbeat stops: others may close a socket with the same
 * words.
 */
const NOTICED = texts({
  heartbeat_timeout: INTERRUPTED,
  peer_disconnected: INTERRUPTED,
  desktop_replaced: INTERRUPTED,
  mobile_replaced: "这台电脑正在被另一部手机使用"
})

/** What the user is told when a connection has closed. Null if there is nothing to tell her. */
export const relayCloseMessage = ({ code, reason }: RelayClose): string | null => {
  if (code === DEVICE_NOT_ONLINE) return NOT_ONLINE
  const isNoticed = code === RELAY_ENDED || (code === 4110 && reason === "heartbeat_timeout")
  return CLOSED.get(reason) ?? (isNoticed ? NOTICED.get(reason) : undefined) ?? null
}

const ASKS_FOR_USER = new Set(["token_expired", "token_invalid", "user_blocked", "not_paired"])

/** Whether the connection stays closed until the user has done something: signed in, paired again, taken the computer back. */
export const relayCloseNeedsManualAction = ({ code, reason }: RelayClose): boolean =>
  ASKS_FOR_USER.has(reason) || (code === RELAY_ENDED && reason === "mobile_replaced")

/** The relay knows better than the connection why a computer cannot be reached. */
export const resolveRelayConnectionError = (computer: {
  readonly isRelayManaged: boolean
  readonly connectionError: string | null
  readonly relayCloseReason: RelayClose | null
}): string | null => {
  const { connectionError, isRelayManaged, relayCloseReason } = computer
  if (!isRelayManaged || relayCloseReason === null) return connectionError
  return relayCloseMessage(relayCloseReason) ?? connectionError
}

const PAIRING = texts({
  ...ALWAYS,
  invalid_or_expired: "二维码已失效，请在电脑上刷新后重新扫码。",
  in_use: "这个二维码正在被另一部手机使用。请在电脑上刷新后重新扫码。",
  rate_limited: "尝试次数过多，请一分钟后再试。",
  rejected: "电脑上拒绝了这次连接。",
  pair_rejected: "电脑上拒绝了这次连接。",
  timeout: "电脑上没有及时确认，请重新扫码。",
  pair_timeout: "电脑上没有及时确认，请重新扫码。",
  bad_request: "配对失败，请更新手机上的梧岚后重试。",
  hello_timeout: "连接超时，请重新扫码。",
  desktop_no_response: "电脑没有响应，请确认电脑上的梧岚已更新到最新版后重新扫码。",
  peer_disconnected: "电脑断开了连接，请重新扫码。",
  connection_lost: "连接中断了，请检查网络后重新扫码。",
  register_failed: "保存电脑信息失败，请重新扫码。",
  another_computer: "没有连接，原来的电脑没有变化。",
  code_needed: "这台电脑以前连接过，但这次无法确认是不是同一台。请扫描电脑上的二维码来连接。",
  account_mismatch: "手机和电脑登录的不是同一个梧岚账号。",
  authentication: "请先登录梧岚。",
  local_error: "手机上没能发起配对，请重试。多次失败请截图联系我们。"
})

export const pairingFailureMessage = (reason: string): string => PAIRING.get(reason) ?? "配对失败，请重试。"
