import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { planDuoPaneThread } from "./duoPaneThread"

const ref = { environmentId: EnvironmentId.make("office"), threadId: ThreadId.make("interest") }
const tabs = { name: "MainTabs" }
const thread = { name: "Thread", params: { ...ref, from: "list" } }

it.each([
  ["closes over the list", "to-single", [tabs], "chats", "push-thread"],
  ["closes on another tab", "to-single", [tabs], "tools", undefined],
  ["closes under the settings", "to-single", [tabs, { name: "SettingsSheet" }], "chats", undefined],
  ["opens on a conversation", "to-two", [tabs, thread], "tools", "pop-thread"],
  [
    "opens on one that was reached from a case",
    "to-two",
    [tabs, { name: "CaseThreads" }, thread],
    "chats",
    undefined
  ],
  ["opens on one that a link opened", "to-two", [thread], "chats", undefined]
] as const)("a foldable that %s", (_, direction, routes, selectedMainTab, expected) => {
  const plan = planDuoPaneThread({ direction, routes, selectedMainTab, threadBeside: ref })
  expect(plan?.type).toBe(expected)
  if (plan !== null) expect(plan.thread).toEqual(ref)
})
