import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import * as Atom from "effect/reactivity/Atom"
import { expect, it, vi } from "vitest"
import { withWokenCards } from "./wokenCards"

const putOff = (id: string, snoozedUntil: string | null) => ({
  id,
  version: 1,
  status: "snoozed",
  class: "confirm",
  kind: "deadline_add",
  headline: [],
  createdAt: "",
  snoozedUntil
})

it("what was put off until the evening waits again in the evening, and what has no time does not", () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 25, 18) })
  const snapshot = {
    waiting: [],
    doing: [],
    doneToday: [],
    waitingCount: 0,
    snoozed: [
      putOff("evening", "2026-12-25T20:00"),
      putOff("morning", "2026-12-26T08:00"),
      putOff("some day", null)
    ]
  } as unknown as VeskoraAssistantSnapshot
  const shown = Atom.make((get) => withWokenCards(get, snapshot))
  const end = appAtomRegistry.mount(shown)
  const waiting = () => {
    const { waiting: cards, waitingCount } = appAtomRegistry.get(shown)
    return [waitingCount, ...cards.map(({ id, status }) => `${id} ${status}`)]
  }
  expect(waiting()).toEqual([0])
  vi.setSystemTime(new Date(2026, 11, 25, 20, 0, 30))
  // The phone slept: its timer has not moved for two hours.
  vi.advanceTimersByTime(60_000)
  expect(waiting()).toEqual([1, "evening pending"])
  end()
  vi.useRealTimers()
})
