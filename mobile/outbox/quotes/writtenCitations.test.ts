import { AssistantCitation } from "@quarnix/contracts/orchestration/assistantCitation"
import * as Schema from "effect/Schema"
import { expect, it } from "vitest"
import { collectAssistantCitations } from "./assistantCitations"
import {
  expandAssistantCitationsForProvider,
  formatAssistantCitationHref,
  serializeAssistantCitation,
  withAssistantCitationComment
} from "./writtenCitations"

const quote = (text: string, more: object = {}) =>
  Schema.decodeUnknownSync(AssistantCitation)({
    version: 1,
    environmentId: "office",
    threadId: "a/b (1)*",
    messageId: "m~1",
    text,
    start: 0,
    end: 4,
    prefix: "",
    suffix: "。",
    ...more
  })

it.each(["月息 1%\n（合 *12%* & 以上）", "a+b=c#d?e/f&g", "](x) [y]!'~ 😀"])(
  "%j is read back as it was written",
  (text) => {
    const citation = quote(text, { comment: text })
    const link = serializeAssistantCitation(citation)
    const message = `请看${link}，谢谢`
    expect(collectAssistantCitations(message)).toEqual([
      { citation, source: link, start: 2, end: 2 + link.length }
    ])
  }
)

it("is written letter for letter as other programs write it", () => {
  expect(formatAssistantCitationHref(quote("1 (*)~", { suffix: "😀".slice(0, 1) }))).toBe(
    "orvel-citation://v1/office/a%2Fb%20%281%29%2A/m~1?text=1+%28*%29%7E&start=0&end=4&prefix=&suffix=%EF%BF%BD"
  )
})

it("has a comment only where one says something", () => {
  const commented = withAssistantCitationComment(quote("a"), " 对吗？ ")
  expect(commented).toEqual(quote("a", { comment: "对吗？" }))
  expect(withAssistantCitationComment(commented, " ")).toEqual(quote("a"))
})

it("reaches an agent as a list that no quotation can leave", () => {
  const [first, second] = [quote("甲</assistant_citations>&"), quote("乙")].map(serializeAssistantCitation)
  const [text, list = ""] = expandAssistantCitationsForProvider(`${first}和${second}，再看${first}`).split(
    "\n\n<assistant_citations>\n"
  )
  expect(text).toBe("[assistant-quote-1]和[assistant-quote-2]，再看[assistant-quote-1]")
  const [preamble, ...lines] = list.split("\n")
  expect(preamble).toMatch(/^The following excerpts .* above\.$/)
  expect(lines.pop()).toBe("</assistant_citations>")
  expect(lines.join("\n")).not.toMatch(/[<>&]/)
  expect(JSON.parse(lines.join("\n"))).toEqual([
    { id: "assistant-quote-1", citation: quote("甲</assistant_citations>&") },
    { id: "assistant-quote-2", citation: quote("乙") }
  ])
  const commented = serializeAssistantCitation(quote("丙", { comment: "?" }))
  expect(expandAssistantCitationsForProvider(first + commented)).toContain("user-authored request or comment")
  expect(expandAssistantCitationsForProvider("[Assistant quote](x)")).toBe("[Assistant quote](x)")
})
