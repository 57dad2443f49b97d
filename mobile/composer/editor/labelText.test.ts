import { expect, it } from "vitest"
import { detectComposerTrigger } from "../commands/composerTrigger"
import { carriedSelection } from "./changedPart"
import type { TokenPresentation } from "./composerDocument"
import { collectComposerInlineTokens } from "./inlineTokens"
import { afterFieldChange, labelText, shownPosition, sourcePosition, typedMeanwhile } from "./labelText"

const LABELS = new Map([
  ["$review", "合同审查"],
  ["[a.pdf](材料/a.pdf)", "a.pdf"]
])

const presented = (text: string): ReadonlyArray<TokenPresentation> =>
  collectComposerInlineTokens(text).map((token) => ({
    ...token,
    label: LABELS.get(token.source) ?? token.value,
    iconUri: null
  }))

const TEXT = "用 $review 看 [a.pdf](材料/a.pdf) 吧"
const field = labelText(TEXT, presented(TEXT))

/** Puts these letters in place of others in the field that shows "用 合同审查 看 a.pdf 吧". */
const typed = (...changes: ReadonlyArray<readonly [from: number, to: number, written: string]>) =>
  changes.reduce(
    ({ text }, [from, to, written]) =>
      afterFieldChange(
        text,
        text.shown.slice(0, from) + written + text.shown.slice(to),
        from + written.length,
        from
      ),
    { text: field, caret: 0 }
  )

it.each([
  ["a letter behind all", typed([16, 16, "。"]), "用 合同审查 看 a.pdf 吧。|", `${TEXT}。`],
  [
    "one letter of a chip deleted takes all of it",
    typed([5, 6, ""]),
    "用 | 看 a.pdf 吧",
    "用  看 [a.pdf](材料/a.pdf) 吧"
  ],
  [
    "what is written into a chip lands behind it",
    typed([4, 4, "的"]),
    "用 合同审查的| 看 a.pdf 吧",
    "用 $review 的 看 [a.pdf](材料/a.pdf) 吧"
  ],
  ["the blank behind a chip deleted", typed([6, 7, ""]), "用 合同审查|看 a.pdf 吧", TEXT],
  [
    "words in its place",
    typed([6, 7, ""], [6, 6, "的"], [7, 7, "话"]),
    "用 合同审查的话|看 a.pdf 吧",
    "用 $review 的话看 [a.pdf](材料/a.pdf) 吧"
  ],
  [
    "words right before a chip",
    typed([2, 2, "下"]),
    "用 下|合同审查 看 a.pdf 吧",
    "用 下 $review 看 [a.pdf](材料/a.pdf) 吧"
  ],
  [
    "words in place of a chip that begins like them",
    typed([2, 6, "合同"]),
    "用 合同| 看 a.pdf 吧",
    "用 合同 看 [a.pdf](材料/a.pdf) 吧"
  ],
  ["across two chips", typed([3, 10, "照"]), "用 照| 吧", "用 照 吧"]
])("carries what happens in the field over to the text: %s", (_, { caret, text }, shown, source) => {
  expect(`${text.shown.slice(0, caret)}|${text.shown.slice(caret)}`).toBe(shown)
  expect(text.source).toBe(source)
})

it("searches for a name again once the blank that closed it is deleted", () => {
  const { caret, text } = typed([6, 7, ""])
  const trigger = detectComposerTrigger(text.source, sourcePosition(text, caret))
  expect(trigger).toMatchObject({ kind: "skill", query: "review" })
})

it("never shows a source, whatever is done to the labels", () => {
  let seed = 7
  const upTo = (most: number) => {
    seed = (seed * 48_271) % 2_147_483_647
    return seed % (most + 1)
  }
  let text = field
  for (let step = 0; step < 3000; step++) {
    const from = upTo(text.shown.length)
    const to = Math.min(text.shown.length, from + upTo(3))
    const written = ["", "", "案", " ", "x"][upTo(4)]!
    const { text: next } = afterFieldChange(
      text,
      text.shown.slice(0, from) + written + text.shown.slice(to),
      from + written.length,
      from
    )
    // As the owner answers: with the chips of the new text.
    text = next.chips.length === 0 ? field : labelText(next.source, presented(next.source), next.added)
    expect(text.shown).not.toMatch(/\$review|材料\//)
    for (const { token } of text.chips) expect(text.source.slice(token.start, token.end)).toBe(token.source)
  }
})

it("finds places again", () => {
  for (const position of [0, 2, 6, 8, field.shown.length]) {
    expect(shownPosition(field, sourcePosition(field, position))).toBe(position)
  }
  expect(field.shown.slice(0, shownPosition(field, TEXT.indexOf("view")))).toBe("用 合同审查")
})

it.each([
  [
    "behind a skill that was just chosen",
    "看 $con第七条",
    "看 合同审查 第七条",
    "看 $con里第七条|",
    "看 合同审查 里第七条"
  ],
  ["before it", "看 $con", "看 合同审查 ", "先|看 $con", "先看 合同审查 "],
  ["while the message goes out", "你好", "", "你好在|", "在"],
  ["while another one comes back", "在", "在\n\n退回的话", "在吗|", "在吗\n\n退回的话"],
  ["into the words that are gone", "看 $con", "看 合同审查 ", "看 $c|", "看 $c"],
  ["once the new text is there", "看 $con", "看 合同审查 ", "看 合同审查 里|", "看 合同审查 里"]
])("keeps what is typed %s", (_, old, now, inField, expected) => {
  const caret = inField.indexOf("|")
  expect(typedMeanwhile(old, now, { shown: inField.replace("|", ""), caret }).shown).toBe(expected)
})

it.each([
  ["在|", "退回的话\n\n在|"],
  ["在|", "在|\n\n退回的话"],
  ["第|条", "第|条，谢谢"],
  ["|", "关于《起诉状》，|"],
  ["好|", "好 好|"],
  ["先看|再说", "|"]
])("keeps the caret between its words: %s becomes %s", (before, after) => {
  const at = before.indexOf("|")
  const { end } = carriedSelection(before.replace("|", ""), after.replace("|", ""), { start: at, end: at })
  expect(end).toBe(after.indexOf("|"))
})

it("selects none of the words that are spoken while the last ones are selected", () => {
  const selection = { start: 1, end: 3 }
  expect(carriedSelection("看条款", "看条款 再查期限", selection)).toEqual(selection)
})
