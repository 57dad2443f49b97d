import type { ConnectionState } from "./connectionState.ts"
import {
  type ConnectionBlockedReason,
  type ConnectionError,
  type ConnectionTransientReason,
  NETWORK_BLOCKING_HINT
} from "./errors.ts"
import type { ConnectionCatalogEntry } from "./registrations.ts"

/** The state of a computer's connection, in the form in which the user is told. */
export interface ConnectionPresentation {
  readonly phase: "available" | "offline" | "connecting" | "reconnecting" | "connected" | "error"
  readonly error: string | null
  readonly traceId: string | null
  readonly blockedReason: ConnectionBlockedReason | null
}

/** The phone itself has no network. Every screen says it in these words. */
export const PHONE_OFFLINE = "当前处于离线状态"

/** Short form of `PHONE_OFFLINE`, for the state beside a computer's name: the sentence may be on the same page. */
export const WAITS_FOR_NETWORK = "等待网络"

/** Said of a computer that may be connected in a moment, as long as nothing has failed. */
export const BEING_CONNECTED = "正在连接…"

export const REPLACED = "这台电脑正在被另一部手机使用"

const BLOCKED: Readonly<Record<ConnectionBlockedReason, string>> = {
  authentication: "这台手机的连接凭据已失效，请在电脑「设置 → 手机协同」里重新添加手机。",
  permission: "这台手机没有访问这台电脑的权限，请在电脑「设置 → 手机协同」里重新添加手机。",
  configuration: "这台电脑的连接信息有误，请删除后重新扫码添加。",
  unsupported: "电脑上的梧岚版本太旧，请先更新电脑端。",
  replaced: REPLACED
}

const TRANSIENT: Readonly<Record<ConnectionTransientReason, string>> = {
  network: "网络不通",
  timeout: "电脑没有及时响应",
  transport: "连接中断了",
  "endpoint-unavailable": "找不到这台电脑的连接地址",
  "relay-unavailable": "连接服务暂时不可用",
  "remote-unavailable": "电脑端暂时不可用"
}

/**
 * Whether the computer is connected, or may be in a moment, so that no screen says yet that it is away. After a failed
 * attempt that is not so: the next one may be long in coming.
 */
export const isReachedSoon = ({ error, phase }: Pick<ConnectionPresentation, "error" | "phase">): boolean =>
  phase === "connected" || ((phase === "connecting" || phase === "reconnecting") && error === null)

const describeConnectionFailure = (failure: ConnectionError | null): string | null => {
  if (failure === null) return null
  if (failure._tag === "ConnectionBlockedError") return BLOCKED[failure.reason]
  const hint = failure.detail.endsWith(NETWORK_BLOCKING_HINT) ? `。${NETWORK_BLOCKING_HINT}` : ""
  return TRANSIENT[failure.reason] + hint
}

/**
 * Whether only the first attempt has failed, which is not shown: after a restart of the app, a computer may refuse it
 * once, while it still holds the app's old connection. The next attempt follows within a second. A timeout is shown.
 */
const isFirstRefusal = ({ attempt, generation, lastFailure, phase }: ConnectionState): boolean =>
  lastFailure?._tag === "ConnectionTransientError" &&
  lastFailure.reason !== "timeout" &&
  ((phase === "backoff" && generation === 0 && attempt === 1) ||
    (phase === "connecting" && generation <= 1 && attempt === 2))

export const presentConnectionState = (state: ConnectionState): ConnectionPresentation => {
  if (isFirstRefusal(state)) return { phase: "connecting", error: null, traceId: null, blockedReason: null }
  const { attempt, lastFailure, phase } = state
  const failed = {
    error: describeConnectionFailure(lastFailure),
    traceId: lastFailure?.traceId ?? null,
    blockedReason: null
  }
  switch (phase) {
    case "available":
    case "offline":
    case "connected":
      return { phase, error: null, traceId: null, blockedReason: null }
    case "connecting":
      return { phase: attempt <= 1 && lastFailure === null ? "connecting" : "reconnecting", ...failed }
    case "backoff":
      return { phase: "reconnecting", ...failed }
    case "blocked":
      return {
        phase: "error",
        ...failed,
        blockedReason: lastFailure?._tag === "ConnectionBlockedError" ? lastFailure.reason : null
      }
  }
}

const RECONNECTING = "正在重新连接…"

/** Some errors end with a full stop, and some already say that the app reconnects. */
const whileReconnecting = (error: string): string => {
  if (error.endsWith(RECONNECTING)) return error
  return error + (error.endsWith("。") ? "" : "，") + RECONNECTING
}

/** One line that names the state of the connection, and why it is so. */
export const connectionStatusText = ({ blockedReason, error, phase }: ConnectionPresentation): string => {
  switch (phase) {
    case "available":
      return "可用"
    case "offline":
      return PHONE_OFFLINE
    case "connecting":
      return "连接中…"
    case "reconnecting":
      return error ? whileReconnecting(error) : "重新连接中…"
    case "connected":
      return "已连接"
    case "error":
      if (blockedReason === "replaced") return REPLACED
      return error ? `连接失败：${error}` : "连接失败"
  }
}

/** The state of the connection without the reason, for screens that show the reason beside it. */
export const connectionStatusTitle = (presentation: ConnectionPresentation): string =>
  presentation.phase === "reconnecting" && presentation.error
    ? "连接失败，正在重新连接…"
    : connectionStatusText({ ...presentation, error: null })

export const connectionCatalogDisplayUrl = ({ profile, target }: ConnectionCatalogEntry): string | null => {
  switch (target._tag) {
    case "PrimaryConnectionTarget":
      return target.httpBaseUrl
    case "RelayConnectionTarget":
      return null
    case "BearerConnectionTarget":
      return profile?._tag === "BearerConnectionProfile" ? profile.httpBaseUrl : null
    case "SshConnectionTarget": {
      if (profile?._tag !== "SshConnectionProfile") return null
      const { hostname, username } = profile.target
      return username === null ? hostname : `${username}@${hostname}`
    }
  }
}
