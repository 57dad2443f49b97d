const VERBS = [
  "已生成",
  "已发送",
  "已写入",
  "已归档",
  "已登记",
  "已更新",
  "已完成",
  "已创建",
  "已保存",
  "已提交",
  "已办"
]

const SHORT = 10
const HEAD = 4
const DOCUMENT = /\.(?:docx?|pdf|xlsx?|pptx?|md|txt)$/i

/** What came of a card, without what its title says anyway. */
export const compactReceiptSettledLabel = (title: string, settledLabel: string): string => {
  const [about, label] = [title.trim(), settledLabel.trim()]
  const verb = VERBS.find((each) => label.startsWith(each))
  if (label.length <= SHORT || about === "" || verb === undefined) return label
  const rest = label.slice(verb.length).trim()
  const head = rest.slice(0, HEAD)
  const repeats = head.length === HEAD && about.includes(head)
  return rest === "" || repeats || DOCUMENT.test(rest) ? verb : label
}
