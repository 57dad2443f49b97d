import { BLOCK_EXAMPLES } from "@quarnix/shared/blockExamples"
import { expect, it } from "vitest"
import { BLOCK_LANGUAGE_PREFIX, RICH_BLOCK_KINDS } from "../../markdown/blocks/blockKinds"
import { splitVeskoraMarkdown } from "../../markdown/blocks/replySegments"
import { QUICK_CHAT_TOOLS } from "../tools/toolDefinitions"
import { QUICK_CHAT_ASK_USER_BLOCK_TEXT } from "./askUserBlock"
import { QUICK_CHAT_OUTPUT_BLOCKS_TEXT } from "./outputBlocks"
import { buildQuickChatSystemPrompt } from "./quickChatSystemPrompt"

const NOW = new Date("2026-03-01T16:30:00Z")

it("teaches the tools only to models that have them", () => {
  const names = QUICK_CHAT_TOOLS.map((tool) => tool.function.name)
  const named = (hasTools: boolean) =>
    names.filter((name) => buildQuickChatSystemPrompt(NOW, hasTools).includes(name))
  expect([named(true), named(false)]).toEqual([names, []])
})

it("says which day it is in Beijing", () => {
  expect(buildQuickChatSystemPrompt(NOW, true)).toMatch(/\n当前日期（北京时间）：2026年3月2日$/)
})

it("shows a question that the app can draw", () => {
  const example = QUICK_CHAT_ASK_USER_BLOCK_TEXT.split("示例：\n")[1]!
  const [question] = splitVeskoraMarkdown(example, { streaming: false })
  expect(question).toMatchObject({ block: { kind: "choice", questions: [{ options: [{}, {}] }] } })
})

/** The names of all members of a body, however deep. */
const membersOf = (body: unknown): ReadonlyArray<string> => {
  if (Array.isArray(body)) return body.flatMap(membersOf)
  if (typeof body !== "object" || body === null) return []
  return Object.entries(body).flatMap(([name, value]) => [name, ...membersOf(value)])
}

it.each(RICH_BLOCK_KINDS)("teaches how to write a block of the kind %s", (kind) => {
  const text = QUICK_CHAT_OUTPUT_BLOCKS_TEXT + QUICK_CHAT_ASK_USER_BLOCK_TEXT
  expect(text).toMatch(
    kind === "choice" ? BLOCK_LANGUAGE_PREFIX + kind : `用 ${kind}`.replace("用 citation", "citation 块")
  )
  // These fields may be written in several ways. The prompt teaches only one of them.
  const others = ["score", "xLabel", "yLabel"]
  for (const name of membersOf(BLOCK_EXAMPLES[kind])) {
    if (!others.includes(name)) expect(text).toContain(`"${name}"`)
  }
})
