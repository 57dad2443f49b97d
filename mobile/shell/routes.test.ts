import { expect, it } from "vitest"
import { linkParameters } from "./routes"

it.each([
  [
    "QuickChat",
    { conversationId: "c", initialText: "离婚财产怎么分", fromList: true },
    { conversationId: "c", fromList: true }
  ],
  ["Calculator", { anything: "else" }, undefined],
  ["Thread", { environmentId: "e", threadId: "t", from: undefined }, { environmentId: "e", threadId: "t" }]
])("a link to %s carries what its route names", (name, params, expected) => {
  expect(linkParameters(name, params)).toEqual(expected)
})
