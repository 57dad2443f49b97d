import { EnvironmentRpcUnavailableError } from "@quarnix/client-runtime/rpc/environmentRpc"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Cause from "effect/Cause"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { RpcClientError } from "effect/rpc/RpcClientError"
import { SocketCloseError } from "effect/socket/Socket"
import { expect, it } from "vitest"
import { shownAlerts } from "../platform/screen/alerts.testing"
import { UNCONFIRMED } from "./away"

const { commandFailure, succeededOrAlert } = await import("./succeededOrAlert")

const texts = { title: "没有改名", unsent: "没有送达电脑", otherwise: "请再试一次" }

it.each([
  ["refused in Chinese", new Error("电脑正忙"), "没有改名：电脑正忙"],
  ["refused in English", new Error("Thread is busy"), "没有改名：请再试一次"],
  [
    "never sent",
    new EnvironmentRpcUnavailableError({ environmentId: EnvironmentId.make("office"), message: "away" }),
    "没有送达电脑：电脑暂未连接，请稍后再试"
  ],
  [
    "cut off, and perhaps carried out",
    new RpcClientError({ reason: new SocketCloseError({ code: 1006 }) }),
    `没有收到电脑的确认：${UNCONFIRMED.detail}`
  ],
  [
    "left unanswered on a sound connection, and perhaps carried out",
    new Cause.TimeoutError("电脑没有及时响应，请稍后再试"),
    `没有收到电脑的确认：${UNCONFIRMED.detail}`
  ]
])("says of a command that was %s", (_, error, told) => {
  const { detail, title } = commandFailure(AsyncResult.failure(Cause.fail(error)), texts)!
  expect(`${title}：${detail}`).toBe(told)
})

it("tells the user of a failure, and of nothing else", () => {
  const results = [
    AsyncResult.success("done"),
    AsyncResult.failure(Cause.interrupt()),
    AsyncResult.failure(Cause.fail(new Error("电脑正忙")))
  ]
  expect(results.map((result) => succeededOrAlert(result, "没有改名", "请再试一次"))).toEqual([
    true,
    false,
    false
  ])
  expect(shownAlerts).toEqual([["没有改名", "电脑正忙"]])
})
