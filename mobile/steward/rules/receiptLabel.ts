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
/** The name of a file, and nothing besides. */
const DOCUMENT = /^[^，,；;。：:]+\.(?:docx?|pdf|xlsx?|pptx?|md|txt)$/i
const VERSION = /\s*第[一二三四五六七八九十\d]+[版稿]$/

/** Whether a result says only that all went well, such as "已完成". Any other text may say that something went wrong. */
export const isOnlyVerb = (settledLabel: string): boolean => VERBS.includes(settledLabel)

/** Shortens the result of a card by what its title says anyway. All else stays: it may say that something went wrong. */
export const compactReceiptSettledLabel = (title: string, settledLabel: string): string => {
  const [about, label] = [title.trim(), settledLabel.trim()]
  const verb = VERBS.find((each) => label.startsWith(each))
  if (label.length <= SHORT || about === "" || verb === undefined) return label
  const rest = label.slice(verb.length).trim()
  return about.includes(rest.replace(VERSION, "")) || DOCUMENT.test(rest) ? verb : label
}
