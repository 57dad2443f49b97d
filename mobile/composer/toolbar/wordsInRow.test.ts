import { expect, it } from "vitest"
import { wordlessPills } from "./wordsInRow"

const scene = { word: "起草文书", isRemovable: true }
const chooseCase = { word: "案件" }
const model = { word: "默认" }

it.each([
  ["all have room", [scene, model], 190, 12, 0],
  ["the scene gives way first", [scene, model], 189, 12, 1],
  ["the model's name goes last", [scene, chooseCase, model], 190, 12, 2],
  ["letters are as large as can be", [scene, chooseCase, model], 190, 33, 3],
  ["there are none", [], 0, 12, 0]
])("%s", (_, pills, room, letter, expected) => {
  expect(wordlessPills(pills, room, letter)).toBe(expected)
})
