import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { expect, it } from "vitest"
import { eventFixture, itemsOf, taskFixture, titlesOf, today } from "../../workbench/rules/workbench.testing"
import { assistantCardView } from "../rules/assistantCardView"
import { proposedChoices } from "../rules/cardChoices"
import { comingEvents } from "./comingEvents"
import { confirmAction } from "./confirmAction"
import { weekAhead } from "./weekAhead"

const at = (clock: string, title: string) => eventFixture(`${today}T${clock}:00`, "hearing", { title })

it.each([
  ["the one that began 15 minutes ago, before the next", "09:15", ["early", "late"]],
  ["no longer the one that began 16 minutes ago", "09:16", ["late", "all day"]],
  ["a whole day after the last hour", "10:46", ["all day", "tomorrow"]]
] as const)("what comes next is %s", (_, clock, expected) => {
  const [hours, minutes] = clock.split(":").map(Number)
  const items = itemsOf(
    eventFixture(today, "deadline", { title: "all day", allDay: true }),
    eventFixture("2026-05-14T08:00:00", "meeting", { title: "tomorrow" }),
    eventFixture("2026-04-06", "other", { title: "for months", endsAt: "2026-07-06" }),
    eventFixture("2026-05-12T23:00:00", "hearing", { title: "yesterday" }),
    taskFixture(today),
    at("10:30", "late"),
    at("09:00", "early"),
    eventFixture(`${today}T11:00:00`, "hearing", { title: "held", completedAt: today })
  )
  expect(titlesOf(comingEvents(items, { today, nowMinutes: hours! * 60 + minutes! }) as never)).toEqual(
    expected
  )
})

it("the week begins today, goes on over the month's end, and marks what is open", () => {
  const items = itemsOf(
    taskFixture("2026-05-31"),
    eventFixture("2026-05-31", "deadline"),
    eventFixture("2026-05-31", "hearing"),
    eventFixture("2026-06-01", "errand", { completedAt: "2026-05-30" })
  )
  const days = weekAhead(items, "2026-05-30")
  expect(days.map(({ label, marks, monthDay }) => [label, monthDay, ...marks])).toEqual([
    ["六", "5月30日"],
    ["日", "5月31日", "hearing", "deadline", "task"],
    ["一", "6月1日"],
    ["二", "6月2日"],
    ["三", "6月3日"],
    ["四", "6月4日"],
    ["五", "6月5日"]
  ])
  // The hearing is shown first, however much else there is to do.
  expect(days[1]!.items.map(({ eventKind }) => eventKind)).toEqual(["hearing", "deadline", null])
})

const KINDS = ["schedule_change", "outbound_message", "note_file", "conflict_intake"]
const MESSAGE = { variants: [{ id: "plain", text: "您好" }] }

it.each<[string, string, unknown, ReadonlyArray<string>, object | null]>([
  [
    "approved in place",
    "schedule_change",
    { op: "create", to: { startsAt: "2026-05-14" } },
    KINDS,
    { label: "加入日程", decision: "approve" }
  ],
  ["opened when the lawyer is taken then", "schedule_change", { conflicts: ["调解"] }, KINDS, null],
  ["opened when the other side was a client", "conflict_intake", { hits: [{ name: "贺临川" }] }, KINDS, null],
  ["opened where a case is still to be chosen", "note_file", { selectedProjectId: "case" }, KINDS, null],
  [
    "opened when only the computer may approve it",
    "schedule_change",
    { op: "create", to: { startsAt: "2026-05-14" } },
    [],
    null
  ],
  [
    "copied and approved with its wording",
    "outbound_message",
    MESSAGE,
    KINDS,
    { decision: "approve", patch: { selectedVariantId: "plain" }, copy: { text: "您好" } }
  ],
  [
    "only copied where it cannot be approved",
    "outbound_message",
    MESSAGE,
    [],
    { decision: null, copy: { text: "您好" } }
  ]
])("a card is %s", (_, kind, payload, approveKinds, expected) => {
  const card: VeskoraAssistantCard = {
    id: "card",
    version: 1,
    status: "pending",
    class: "confirm",
    kind,
    headline: [],
    createdAt: "2026-05-13T09:00:00+08:00",
    payload
  }
  const view = assistantCardView(card, Date.parse("2026-05-13T09:00:00+08:00"))
  const policy = { actions: true, approveKinds, undoKinds: [] }
  const action = confirmAction(card, view, proposedChoices(view), policy)
  if (expected === null) expect(action).toBeNull()
  else expect(action).toMatchObject(expected)
})
