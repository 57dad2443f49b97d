/** The first match wins: "买卖合同" is 买, and not 合. */
const KINDS: ReadonlyArray<readonly [badge: string, words: RegExp]> = [
  ["刑", /诈骗|盗窃|涉嫌|刑事|辩护/],
  ["借", /借贷|借款/],
  ["家", /离婚|婚姻|抚养/],
  ["继", /继承/],
  ["劳", /劳动|工伤/],
  ["建", /建设工程|施工/],
  ["买", /买卖/],
  ["顾", /顾问/],
  ["执", /执行/],
  ["租", /租赁/],
  ["侵", /侵权|交通事故/],
  ["合", /合同/]
]

/** One character for the kind of a case, read off its own title or its cause of action. */
export const caseKindBadge = (text: string): string | null =>
  KINDS.find(([, words]) => words.test(text))?.[0] ?? null

/** Always gives a badge: by the cause of action, which says more than the title, else by the title, else 案. */
export const caseBadge = (title: string, causeOfAction: string | null | undefined): string =>
  caseKindBadge(causeOfAction ?? "") ?? caseKindBadge(title) ?? "案"
