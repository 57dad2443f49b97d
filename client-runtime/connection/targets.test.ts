import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Schema from "effect/Schema"
import { expect, it } from "vitest"
import { ConnectionTransientError } from "./errors.ts"
import { PersistedConnectionTarget, PrimaryConnectionTarget } from "./targets.ts"

it("stores no target that the platform supplies anew at each start", () => {
  const target = PrimaryConnectionTarget.make({
    environmentId: EnvironmentId.make("e"),
    label: "办公室电脑",
    httpBaseUrl: "http://localhost",
    wsBaseUrl: "ws://localhost"
  })
  expect(Schema.is(PersistedConnectionTarget)(target)).toBe(false)
})

it("says in its message what is shown to the user, and sends the message no second time", () => {
  const error = new ConnectionTransientError({ reason: "timeout", detail: "办公室电脑没有回应" })
  expect(error.message).toBe("办公室电脑没有回应")
  expect(Schema.encodeSync(ConnectionTransientError)(error)).toEqual({
    _tag: "ConnectionTransientError",
    reason: "timeout",
    detail: "办公室电脑没有回应"
  })
})
