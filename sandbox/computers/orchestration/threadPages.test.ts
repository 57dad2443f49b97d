import { expect, it } from "vitest"
import type { Orchestration } from "./orchestration.ts"
import { threadPage } from "./threadPages.ts"

const at = (minute: number) => new Date(Date.UTC(2026, 2, 1, 8, minute)).toISOString()

it("a page has the plans that answer its questions, also if the phone that asked is ahead of the computer", () => {
  const numbers = [1, 2, 3]
  const thread = {
    messages: numbers.map((number) => ({
      id: `q${number}`,
      role: "user",
      turnId: null,
      createdAt: at(number * 10 + 15),
      updatedAt: at(number * 10)
    })),
    proposedPlans: numbers.map((number) => ({
      id: `p${number}`,
      turnId: `t${number}`,
      createdAt: at(number * 10 + 1)
    })),
    activities: [],
    checkpoints: []
  }
  const orchestration = { threads: new Map([["long", thread]]), sequence: 1, threadSequence: () => 1 }
  const plansOn = (window: object) =>
    threadPage(orchestration as unknown as Orchestration, "long", window)?.thread.proposedPlans.map(
      ({ id }) => id
    )
  expect(plansOn({ turnLimit: 2 })).toEqual(["p2", "p3"])
  expect(plansOn({ turnLimit: 2, beforeCursor: "q2" })).toEqual(["p1"])
})
