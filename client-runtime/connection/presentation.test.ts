import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { relaySocketUrl } from "../relay/relaySocketUrl.ts"
import { AVAILABLE_CONNECTION_STATE, type ConnectionState } from "./connectionState.ts"
import { ConnectionBlockedError, ConnectionTransientError, withNetworkHint } from "./errors.ts"
import { connectionStatusText, connectionStatusTitle, presentConnectionState } from "./presentation.ts"

const network = new ConnectionTransientError({ reason: "network", detail: "x" })
const silence = new ConnectionTransientError({ reason: "timeout", detail: "x" })
const overRelay = new ConnectionTransientError({
  reason: "transport",
  detail: withNetworkHint(
    {
      target: { _tag: "BearerConnectionTarget" },
      socketUrl: relaySocketUrl("wss://office.test/", EnvironmentId.make("office"), {})
    },
    "x"
  )
})
const replaced = new ConnectionBlockedError({ reason: "replaced", detail: "x" })
const permission = new ConnectionBlockedError({ reason: "permission", detail: "x" })

it.each<[Partial<ConnectionState>, string, string]>([
  [{ phase: "offline" }, "当前处于离线状态", "当前处于离线状态"],
  [{ phase: "connecting", attempt: 1 }, "连接中…", "连接中…"],
  [{ phase: "connecting", attempt: 2 }, "重新连接中…", "重新连接中…"],
  [{ phase: "backoff", attempt: 1, lastFailure: network }, "连接中…", "连接中…"],
  [{ phase: "connecting", attempt: 2, generation: 1, lastFailure: network }, "连接中…", "连接中…"],
  [
    { phase: "backoff", attempt: 2, lastFailure: network },
    "网络不通，正在重新连接…",
    "连接失败，正在重新连接…"
  ],
  [
    { phase: "backoff", attempt: 1, lastFailure: silence },
    "电脑没有及时响应，正在重新连接…",
    "连接失败，正在重新连接…"
  ],
  [
    { phase: "backoff", attempt: 1, generation: 1, lastFailure: network },
    "网络不通，正在重新连接…",
    "连接失败，正在重新连接…"
  ],
  [
    { phase: "backoff", lastFailure: overRelay },
    "连接中断了。网络可能拦截了连接，可以换个网络（比如手机热点）再试。正在重新连接…",
    "连接失败，正在重新连接…"
  ],
  [
    { phase: "blocked", lastFailure: replaced },
    "这台电脑正在被另一部手机使用",
    "这台电脑正在被另一部手机使用"
  ],
  [
    { phase: "blocked", lastFailure: permission },
    "连接失败：这台手机没有访问这台电脑的权限，请在电脑「设置 → 手机协同」里重新添加手机。",
    "连接失败"
  ]
])("%j reads %s", (state, text, title) => {
  const presentation = presentConnectionState({ ...AVAILABLE_CONNECTION_STATE, ...state })
  expect([connectionStatusText(presentation), connectionStatusTitle(presentation)]).toEqual([text, title])
})
