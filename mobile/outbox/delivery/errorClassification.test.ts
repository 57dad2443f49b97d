import { OrchestrationDispatchCommandError } from "@quarnix/contracts/orchestration/orchestrationMethods"
import * as Cause from "effect/Cause"
import { expect, it } from "vitest"
import {
  findErrorTraceId,
  isTransportConnectionErrorMessage,
  sanitizeThreadErrorMessage,
  wasBootstrapThreadDeleted
} from "./errorClassification"

it.each([
  ["  SOCKETCLOSEERROR  ", true],
  ["办公室电脑 disconnected.", true],
  ["The environment is not connected.", true],
  ["办公室电脑 could not establish a WebSocket connection.", true],
  ["Unable to connect to the Orvel server WebSocket. Is it on?", true],
  ["closed after a ping timeout (4000)", true],
  ["It disconnected. Then the model failed.", false],
  ["MySocketCloseErrors", false],
  ["", false],
  [null, false]
])("%j tells of the connection: %s", (message, expected) => {
  expect(isTransportConnectionErrorMessage(message)).toBe(expected)
})

it.each([
  ["RpcClientError", null],
  ["模型没有响应", "模型没有响应"],
  ["", ""],
  [undefined, null]
])("a thread keeps of %j as its error %j", (message, expected) => {
  expect(sanitizeThreadErrorMessage(message)).toBe(expected)
})

it("finds the nearest trace id", () => {
  const circular: { cause?: unknown } = {}
  circular.cause = circular
  const traced = (traceId: string) => ({ traceId })
  const both = Cause.combine(Cause.fail(traced("failed")), Cause.die(traced("died")))
  expect(findErrorTraceId({ traceId: " ", cause: { cause: { cause: traced("deep") } } })).toBe("deep")
  expect(findErrorTraceId({ errors: [traced("first"), traced("second")] })).toBe("first")
  expect(findErrorTraceId({ cause: { errors: [traced("below")] }, errors: [traced("beside")] })).toBe("below")
  expect(findErrorTraceId({ errors: [both] })).toBe("failed")
  expect(findErrorTraceId(circular)).toBeNull()
})

it("knows a thread that went with the command that made it", () => {
  const refusal = (more: object) => new OrchestrationDispatchCommandError({ message: "refused", ...more })
  expect(wasBootstrapThreadDeleted(refusal({ bootstrapThreadDisposition: "deleted" }))).toBe(true)
  expect(wasBootstrapThreadDeleted(refusal({}))).toBe(false)
})
