import type {
  VeskoraAssistantCard,
  VeskoraAssistantMessage
} from "@quarnix/contracts/product/assistantSnapshot"
import { expect, it } from "vitest"
import { mergeStewardHistoryMessages, nextEarlierDay } from "./earlierDays"
import { buildStewardTimeline, type StewardTimelineInput } from "./stewardTimeline"

// In local time, because the app groups messages by the phone's days.
const NINE = new Date(2026, 11, 14, 9).getTime()
/** The time that many seconds after nine. */
const at = (seconds: number) => new Date(NINE + seconds * 1000).toISOString()

const said = (
  id: string,
  seconds: number,
  more: Partial<VeskoraAssistantMessage> = {}
): VeskoraAssistantMessage => ({ id, role: "assistant", content: "", createdAt: at(seconds), ...more })

const card = (id: string, createdAt: string): VeskoraAssistantCard => ({
  id,
  version: 1,
  class: "confirm",
  kind: "deadline_add",
  status: "pending",
  headline: [],
  createdAt
})

const ASKED = said("q", 0, { role: "user" })

const order = (input: Partial<StewardTimelineInput>) =>
  buildStewardTimeline({ messages: [], askCards: [], confirmCards: [], doneTodayCards: [], ...input })
    .map(({ key }) => key.replace("msg-", ""))
    .join(" ")

it.each<[string, Partial<StewardTimelineInput>, string]>([
  [
    "a proposal stands below the answer that brings it",
    { messages: [ASKED, said("a", 600)], confirmCards: [card("c", at(300))] },
    "q a confirm-c"
  ],
  [
    "an answer a quarter of an hour later is about something else",
    { messages: [ASKED, said("a", 1201)], confirmCards: [card("c", at(300))] },
    "q confirm-c a"
  ],
  [
    "a notice waits for its answer only a minute",
    { messages: [ASKED, said("a", 600)], infoCards: [card("far", at(530)), card("near", at(540))] },
    "q info-far a info-near"
  ],
  [
    "what comes by itself is no answer to a card",
    {
      messages: [ASKED, said("p", 60, { patrol: { trigger: "morning" } })],
      confirmCards: [card("c", at(30))]
    },
    "q confirm-c p"
  ],
  [
    "clocks differ by two seconds",
    {
      messages: [ASKED, said("mine", 100, { role: "user" })],
      confirmCards: [card("before", at(97.9)), card("after", at(98))]
    },
    "q confirm-before mine confirm-after"
  ],
  [
    "a clock that was set back, and a message without a time, move no card",
    {
      messages: [
        ASKED,
        said("early", 100, { role: "user" }),
        said("back", 50, { role: "user" }),
        { ...said("timeless", 0, { role: "user" }), createdAt: "" },
        said("late", 200, { role: "user" })
      ],
      confirmCards: [card("c", at(60)), card("d", at(150))]
    },
    "q early back confirm-c confirm-d timeless late"
  ],
  [
    "the steward's word goes before all times, where its message is shown",
    {
      messages: [ASKED, said("mine", 100, { role: "user" })],
      confirmCards: [card("pinned", at(9000)), card("lost", at(9000))],
      cardMessageIds: { pinned: "q", lost: "gone" }
    },
    "q confirm-pinned mine confirm-lost"
  ],
  [
    "older than all messages, a notice has had its time and a proposal has not",
    { messages: [ASKED], confirmCards: [card("c", at(-60))], infoCards: [card("i", at(-60))] },
    "confirm-c q"
  ],
  [
    "without a time, what is under way is the latest",
    {
      messages: [ASKED],
      askCards: [card("a", "")],
      confirmCards: [card("c", "")],
      doingCards: [card("d", "")],
      infoCards: [card("i", "")]
    },
    "confirm-c q ask-a doing-d"
  ],
  [
    "at one moment questions come first",
    {
      messages: [ASKED],
      doneTodayCards: [{ ...card("r", at(1)), settledAt: at(50) }],
      confirmCards: [card("c1", at(50)), card("c2", at(50))],
      askCards: [card("a", at(50))]
    },
    "q ask-a confirm-c1 confirm-c2 receipt-r"
  ],
  [
    "where nothing was said, notices are not shown",
    { confirmCards: [card("c", at(9))], infoCards: [card("i", at(5))], doneTodayCards: [card("r", at(1))] },
    "receipt-r confirm-c"
  ]
])("%s", (_, input, expected) => expect(order(input)).toBe(expected))

const ids = (messages: ReadonlyArray<VeskoraAssistantMessage>) => messages.map(({ id }) => id).join(" ")

it("an earlier day is read in with what is there, and nothing twice", () => {
  const live = [said("b", 10), said("c", 20), said("c", 20)]
  expect(mergeStewardHistoryMessages(new Map(), live)).toBe(live)
  const days = new Map([
    ["2026-12-14", [said("a", 5), { ...said("b", 10), content: "earlier" }]],
    ["2026-12-13", [said("z", -9000), said("a", 5)]]
  ])
  const merged = mergeStewardHistoryMessages(days, live)
  expect(ids(merged)).toBe("z a b c")
  expect(merged[2]).toBe(live[0])
})

it.each([
  ["a day that is shown whole", [2, 6], 2, [], "2026-12-13"],
  ["a day of which more was said", [4, 6], 2, [], "2026-12-14"],
  ["once both are there", [4, 6], 2, ["2026-12-14", "2026-12-13"], undefined],
  ["a day without a word", [2, 0], 2, [], undefined],
  ["where nothing is shown", [2, 6], 0, [], "2026-12-14"]
])("the next earlier day: %s", (_, [today = 0, yesterday = 0], shown, loaded, expected) => {
  const days = [
    { date: "2026-12-13", messageCount: yesterday },
    { date: "2026-12-14", messageCount: today }
  ]
  const messages = Array.from({ length: shown }, (__, index) => said(`${index}`, index))
  expect(nextEarlierDay(days, new Map(loaded.map((day) => [day, []])), messages)?.date).toBe(expected)
})
