import { expect, it } from "vitest"
import { fromFirstFind, readableSnippet } from "./searchExcerpt"

it.each([
  [
    "a text",
    '原告称"货款已付"。\n\n- **证据**见[借条](/案件/借条.pdf)、{附件}',
    '原告称"货款已付"。 证据见借条、{附件}'
  ],
  [
    "a card",
    'ells": [\n "解除是否合法",\n "约定\\"月息2分\\"", "¥15,500" ],\n "tone": "risk" },\n { "label": "利息", "amo',
    "解除是否合法 约定 月息2分 ¥15,500 利息 amo"
  ],
  [
    "a text that leads to one",
    '要点如下：\n\n```veskora:summary\n{"items":[{"label":"案由","value":"借贷"}]}',
    "要点如下： 案由 借贷"
  ],
  ["a drawing", 'ts" x="321" text-anchor="middle">十五日内</text></g>\n<line class="ed', "十五日内"],
  ["what stands behind a quotation", "E4%BB%98&start=6&end=8&prefix=&suffix=) 写进起诉状", "写进起诉状"],
  ["what stands before one", "请改 [Assistant quote](orvel-citation://v1/e/t/m?text=%E4", "请改"]
])("%s is shown in its words", (_, snippet, shown) => {
  expect(readableSnippet(snippet)).toBe(shown)
})

it.each([
  ["可以，但要留下证据：已读名单，最好再请员工签收一份。", "签收", "…单，最好再请员工签收一份。"],
  ["𠮷某已经在三份通知上ＯＫ了", " ok ", "…已经在三份通知上ＯＫ了"],
  ["请员工签收一份。", "签收", "请员工签收一份。"]
])("the line %s begins shortly before %s", (snippet, query, shown) => {
  expect(fromFirstFind(snippet, query)).toBe(shown)
})
