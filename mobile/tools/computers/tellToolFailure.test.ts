import { EnvironmentRpcUnavailableError } from "@quarnix/client-runtime/rpc/environmentRpc"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Cause from "effect/Cause"
import { RpcClientError } from "effect/rpc/RpcClientError"
import { SocketCloseError } from "effect/socket/Socket"
import { expect, it } from "vitest"
import { shownAlerts } from "../../platform/screen/alerts.testing"

const { tellToolFailure } = await import("./tellToolFailure")

it.each([
  [
    "never sent",
    new EnvironmentRpcUnavailableError({ environmentId: EnvironmentId.make("office"), message: "away" }),
    "没能开始审查",
    false
  ],
  [
    "cut off, and perhaps begun",
    new RpcClientError({ reason: new SocketCloseError({ code: 1006 }) }),
    "没有收到电脑的确认",
    true
  ],
  [
    "left unanswered, and perhaps begun",
    new Cause.TimeoutError("电脑没有及时响应，请稍后再试"),
    "没有收到电脑的确认",
    true
  ]
])("says of work that was %s", (_, error, title, mayHaveBegun) => {
  expect(tellToolFailure("没能开始审查", error)).toBe(mayHaveBegun)
  expect(shownAlerts.at(-1)?.[0]).toBe(title)
})
