import { ProjectId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { at, threadFixture } from "./thread.testing.ts"
import { getLatestThreadForProject, sortThreads } from "./threadSort.ts"

const message = (role: "assistant" | "user", minute: number) => ({
  id: `${role}${minute}`,
  role,
  text: "",
  turnId: null,
  streaming: false,
  createdAt: at(minute),
  updatedAt: at(minute)
})

const THREADS = [
  { ...threadFixture({ id: "asked", createdAt: at(1) }), latestUserMessageAt: at(30) },
  threadFixture({
    id: "answered",
    createdAt: at(2),
    messages: [message("user", 20), message("assistant", 50)]
  }),
  threadFixture({ id: "renamed", createdAt: at(3), updatedAt: at(40) }),
  threadFixture({ id: "archived", createdAt: at(4), updatedAt: at(59), archivedAt: at(59) }),
  { ...threadFixture({ id: "timeless1" }), createdAt: "soon", updatedAt: "" },
  { ...threadFixture({ id: "timeless2" }), createdAt: "soon", updatedAt: "" }
]

it.each([
  ["updated_at", "archived renamed asked answered timeless2 timeless1"],
  ["created_at", "archived renamed answered asked timeless2 timeless1"]
] as const)("sorts threads by %s", (order, expected) => {
  expect(
    sortThreads(THREADS, order)
      .map(({ id }) => id)
      .join(" ")
  ).toBe(expected)
})

it("finds the latest thread of a project that is not archived", () => {
  const latest = (id: string) => getLatestThreadForProject(THREADS, ProjectId.make(id), "updated_at")?.id
  expect([latest("p1"), latest("p2")]).toEqual(["renamed", undefined])
})
