import type { ServerLifecycleStreamEvent } from "@quarnix/contracts/server/serverLifecycle"
import { expect, it } from "vitest"
import { fakeSession } from "../../rpc/session.testing.ts"
import { applyServerWelcomeEvent, resolveServerWelcomeState } from "./serverWelcome.ts"

it("greets the session it was sent to, and no other", () => {
  const [old, current] = [fakeSession({}), fakeSession({})]
  const payload = { projectName: "张三 合同纠纷" }
  const event = { type: "welcome", payload } as ServerLifecycleStreamEvent
  const before = { currentSession: current, welcomeSession: null, welcome: null }
  expect(applyServerWelcomeEvent(before, old, event)).toBe(before)
  const greeted = applyServerWelcomeEvent(before, current, event)
  expect(resolveServerWelcomeState(greeted)).toBe(payload)
  expect(resolveServerWelcomeState({ ...greeted, currentSession: fakeSession({}) })).toBe(null)
  expect(resolveServerWelcomeState({ ...greeted, currentSession: null })).toBe(null)
})
