import type { VeskoraAssistantMessage } from "@quarnix/contracts/product/assistantSnapshot"
import { expect, it } from "vitest"
import {
  compactBriefMessage,
  previewPatrolMarkdown,
  shouldShowMessageClock,
  shownMessageText
} from "./messageText"

const message = (createdAt: string, patrol = false): VeskoraAssistantMessage => ({
  id: createdAt,
  role: "assistant",
  content: "",
  createdAt,
  ...(patrol && { patrol: { trigger: "morning" } })
})

it.each([
  ["59 minutes later", message("2026-12-14T09:00"), message("2026-12-14T09:59"), false],
  ["an hour later", message("2026-12-14T09:00"), message("2026-12-14T10:00"), true],
  ["past midnight", message("2026-12-14T23:59"), message("2026-12-15T00:00"), true],
  ["below a time", message("2026-12-14T09:00", true), message("2026-12-15T09:00"), false],
  ["without a time", message("2026-12-14T09:00"), message("soon"), false],
  ["first of all", undefined, message("2026-12-14T09:00"), true]
])("the time %s", (_, prev, next, shown) => expect(shouldShowMessageClock(prev, next)).toBe(shown))

const brief = (rows: number, title?: string) =>
  `\`\`\`veskora:brief\n${JSON.stringify({
    title,
    items: Array.from({ length: rows }, (_, index) => ({ lead: `${index}`, text: "事" }))
  })}\n\`\`\``
const CHOICE = '```veskora:choice\n{"questions":[{"prompt":"?","options":[{"label":"好"}]}]}\n```'
const HINT = '```veskora:case_hint\n{"projectId":"p"}\n```'
const words = (length: number) => "字".repeat(length)

it.each([
  ["a list", brief(5, "今天"), "今天（共 5 项）"],
  ["an offer", CHOICE, "已整理要点，点击展开查看。"],
  ["a short text that leads to a block", `${words(50)}。如下：\n${CHOICE}`, `${words(50)}。如下…`],
  ["a note for the computer", `${words(50)}。\n${HINT}`, `${words(50)}。`],
  ["a long text, at its sentence", `${words(100)}。${words(99)}`, `${words(100)}。`],
  ["one whose sentence is bold", `**${words(100)}。**${words(99)}`, `**${words(100)}。**`],
  ["a cut inside of bold", `${words(100)}。**${words(99)}**`, `${words(100)}。`],
  [
    "a first sentence that says too little",
    `${words(20)}。${words(20)}，${words(150)}`,
    `${words(20)}。${words(20)}…`
  ],
  ["no mark at all", `${words(139)}😀${words(50)}`, `${words(139)}…`]
])("the beginning of %s", (_, text, expected) => expect(previewPatrolMarkdown(text)).toBe(expected))

it("the briefs keep the sentence that leads to them", () => {
  const text = `${words(12)}。还有别的。\n\n${brief(1)}\n\n后话\n\n${brief(2)}`
  expect(compactBriefMessage(text)).toBe(`${words(12)}。\n\n${brief(1)}\n\n${brief(2)}`)
})

const LATER = { expanded: false, hasLaterActivity: true }

it.each([
  ["the latest answer, however long", words(5000), { ...LATER, hasLaterActivity: false }, null],
  ["480 characters", words(480), LATER, null],
  ["481", words(481), LATER, "expand"],
  ["481, opened", words(481), { ...LATER, expanded: true }, "collapse"],
  ["many rows, which open by themselves", `看。\n\n${brief(4)}`, LATER, null],
  ["two short briefs with words between", `看。\n\n${brief(2)}\n\n要紧的话\n\n${brief(2)}`, LATER, "expand"]
])("the button below %s", (_, text, state, toggle) =>
  expect(shownMessageText(text, state).toggle).toBe(toggle)
)
