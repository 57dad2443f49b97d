import * as Schema from "effect/Schema"
import { expect, it } from "vitest"
import { AssistantCitation } from "./assistantCitation.ts"

const citation = {
  version: 1,
  environmentId: "e",
  threadId: "t",
  messageId: "m",
  text: " 期间 ",
  comment: "",
  start: 5,
  end: 6,
  prefix: "",
  suffix: ""
}

it.each([
  ["a quote with its white space", {}, true],
  ["an empty span", { end: 5 }, false],
  ["a blank quote", { text: " \n\u3000" }, false],
  ["the longest quote", { text: "字".repeat(8000) }, true],
  ["a quote too long", { text: "字".repeat(8001) }, false],
  ["an id too long", { threadId: "t".repeat(513) }, false],
  ["too much context", { prefix: "x".repeat(33) }, false]
])("%s", (_, change, reads) => {
  const value = { ...citation, ...change }
  expect(Schema.decodeUnknownOption(AssistantCitation)(value)).toEqual(
    reads ? expect.objectContaining({ value }) : expect.objectContaining({ _tag: "None" })
  )
})
