import { describe, expect, it } from "vitest"
import { deriveThreadTitleFromPrompt } from "../delivery/threadTitle"
import { parseAssistantCitationHref, renderAssistantCitationsAsText } from "./assistantCitations"

const QUOTED = "月息 1%\n（合 *12%* & 以上）#+=😀"

const hrefOf = (query: Readonly<Record<string, string>> = {}, path = "office/t%2F1/m.1") => {
  const fields = { text: QUOTED, start: "007", end: "30", prefix: "", suffix: "。", ...query }
  return `orvel-citation://v1/${path}?${new URLSearchParams(fields)}`
}
const linkTo = (href: string) => `[Assistant quote](${href})`

it("reads back what another program has written", () => {
  expect(parseAssistantCitationHref(hrefOf({ comment: "对吗？" }))).toEqual({
    version: 1,
    environmentId: "office",
    threadId: "t/1",
    messageId: "m.1",
    text: QUOTED,
    comment: "对吗？",
    start: 7,
    end: 30,
    prefix: "",
    suffix: "。"
  })
})

describe("takes nothing else for a quotation", () => {
  it.each([
    ["a page", "https://example.com/a/b/c?text=1"],
    ["four ids", hrefOf({}, "a/b/c/d")],
    ["broken bytes", hrefOf({}, "a/%E4/c")],
    ["a field twice", `${hrefOf()}&text=2`],
    ["a field too many", hrefOf({ more: "1" })],
    ["a field too few", hrefOf().replace("&prefix=", "")],
    ["an offset with a sign", hrefOf({ start: "+1" })],
    ["nothing quoted", hrefOf({ start: "30" })],
    ["a blank text", hrefOf({ text: "  " })],
    ["a fragment", `${hrefOf()}#a`]
  ])("%s", (_, href) => {
    expect(parseAssistantCitationHref(href)).toBeNull()
    expect(renderAssistantCitationsAsText(`甲${linkTo(href)}`)).toBe(`甲${linkTo(href)}`)
  })
})

it("shows a quotation as one, whatever stands in it", () => {
  const message = `请看${linkTo(hrefOf({ text: "第*一*行\n第二行", comment: "1. 对？" }))}谢谢`
  expect(renderAssistantCitationsAsText(message)).toBe(
    "请看\n\n> 引自助手的回答：\n> 第\\*一\\*行\n> 第二行\n\n批注：1\\. 对？\n\n谢谢"
  )
})

it("gives a conversation that begins with it a title in its own words", () => {
  const quotation = linkTo(hrefOf({ text: "月息 1%\n过高", comment: "对吗？" }))
  expect(deriveThreadTitleFromPrompt(`${quotation}\n\n请复核`)).toBe("月息 1% 过高 批注：对吗？ 请复核")
})
