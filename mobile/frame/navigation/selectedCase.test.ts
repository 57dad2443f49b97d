import { expect, it, vi } from "vitest"
import {
  getSelectedCase,
  resolveEffectiveSelectedCase,
  setSelectedCase,
  subscribeSelectedCase
} from "./selectedCase"

it("tells of another case once, and of the same one never", () => {
  const listener = vi.fn()
  const stop = subscribeSelectedCase(listener)
  setSelectedCase({ environmentId: "office", projectId: 7 })
  setSelectedCase({ environmentId: "office", projectId: "7" })
  expect(getSelectedCase()).toEqual({ environmentId: "office", projectId: "7" })
  expect(listener).toHaveBeenCalledTimes(1)
  setSelectedCase(null)
  stop()
  setSelectedCase({ environmentId: "home", projectId: "7" })
  expect(listener).toHaveBeenCalledTimes(2)
})

const office = { environmentId: "office", projectId: "1" }
const home = { environmentId: "home", projectId: "1" }

it.each([
  ["the selected one", home, [office, home], home],
  ["the first once the selected one has gone", home, [office], office],
  ["the first where none is selected", null, [office, home], office],
  ["none beside an empty list", home, [], null]
])("shows %s", (_, selected, cases, expected) => {
  expect(resolveEffectiveSelectedCase(selected, cases)).toEqual(expected)
})
