import { expect, it } from "vitest"
import { plainLine } from "./plainLine"

it.each([
  ["## **请求权基础**\n- 违约金[约定](https://a.cn)", "请求权基础 违约金约定"],
  ["$\\frac{本金}{12} \\times 3\\%$ 是每月利息吗", "本金/12 × 3% 是每月利息吗"],
  ["\\(x\\) 和 \\[a \\le b\\]", "x 和 a ≤ b"],
  ["对方欠 $300 和 $500", "对方欠 $300 和 $500"],
  ["案_号 (2026)*1", "案_号 (2026)*1"],
  ["**张**与李**借款**，卡号6222****1234", "张**与李**借款，卡号6222****1234"],
  ["原告<A>诉<b>被告</b><br>&lt;B&gt;", "原告<A>诉被告 <B>"]
])("%j reads %j", (text, line) => {
  expect(plainLine(text)).toBe(line)
})
