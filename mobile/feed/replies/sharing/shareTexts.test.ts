import { MessageId, TurnId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { answerShareText, formatThreadShareText, messageShareText, type SharedMessage } from "./shareTexts"

const message = (
  id: string,
  text: string,
  { turn = null, place, ...more }: Partial<SharedMessage> & { turn?: string | null; place?: number } = {}
): SharedMessage => ({
  id: MessageId.make(id),
  role: "assistant",
  text,
  streaming: false,
  turnId: turn === null ? null : TurnId.make(turn),
  ...(place !== undefined && { veskora: { segment: { index: place, final: false } } }),
  ...more
})

const QUOTE =
  "[Assistant quote](orvel-citation://v1/e/t/m?text=%E6%9C%88%E6%81%AF1.5%25&start=0&end=6&prefix=&suffix=)"
const CHECKLIST = '```veskora:checklist\n{"items":[{"text":"核对原件"}]}\n```'

const CONVERSATION = [
  message("ask", `${QUOTE}对吗？`, { role: "user" }),
  message("c", "三", { turn: "1", place: 2 }),
  message("a", `\n \n${CHECKLIST}\n`, { turn: "1", place: 0 }),
  message("more", "再说说", { role: "user" }),
  message("b", ':codex-file-citation{path="/Users/shen/a.md"}', { turn: "1", place: 1 }),
  message("blank", " ", { turn: "2" }),
  message("d", "四", { turn: "2" }),
  message("e", "五", { turn: "2" }),
  message("late", "还在写", { turn: "3", streaming: true })
]

it("an answer in parts is shared whole, in its order, without a trace of the computer", () => {
  const feed = CONVERSATION.map((said) => ({ message: said }))
  expect(answerShareText(feed, "b")).toBe("- [ ] 核对原件\n\na.md\n\n三")
  expect(answerShareText(feed, "e")).toBe("四\n\n五")
  const withStep = feed.flatMap((entry) => (entry.message.id === "e" ? [{}, entry] : [entry]))
  expect(answerShareText(withStep, "e")).toBe("五")
})

it("files are called by their names, as on the screen, and not by the folders of whoever they are about", () => {
  const text =
    "[稿](/案件/韩清和/离婚/起诉状.docx)、![借条](https://a.cn/a.png?of=韩清和)、`E:\\\\案件\\\\笔录.md`、[院](https://court.gov.cn/a.pdf)"
  expect(messageShareText(text)).toBe("稿（起诉状.docx）、借条、笔录.md、[院](https://court.gov.cn/a.pdf)")
  const words = "[2024/3/1 转账（30万元）](证据/1.pdf)、[借条](借条.pdf)、[韩清和/欠条第3页](韩清和/欠条.pdf)"
  expect(messageShareText(words)).toBe("2024/3/1 转账（30万元）（1.pdf）、借条.pdf、欠条第3页（欠条.pdf）")
  expect(messageShareText('甲<img src="https://a.cn/a.png?of=韩清和">')).toBe("甲<img>")
  const links = '<a href="/Users/shen/借条.pdf">借条</a><a href="https://a.cn">乙</a>'
  expect(messageShareText(links)).toBe('<a>借条</a><a href="https://a.cn">乙</a>')
  // Links are also found in indented lines, and behind a "|".
  expect(messageShareText("    见[稿](/案件/a.docx)，\n    `/案件/b.docx`")).toBe(
    "    见稿（a.docx），\n    b.docx"
  )
  expect(messageShareText("|甲|\n|-|\n|乙\\|丙 [稿](/案件/a.docx)|")).toBe(
    "|甲|\n|-|\n|乙\\|丙 稿（a.docx）|"
  )
})

it("sums read as on the screen, and code as it is written", () => {
  expect(messageShareText("共$$50{,}000 \\times 3\\%$$，\\[1\\]\n> \\[\n> a \\div 2\n> \\]\n\n`$n$`")).toBe(
    "共50,000 × 3%，\\[1\\]\n> a ÷ 2\n\n`$n$`"
  )
})

it("a conversation is shared as it was led, after what is missing of it", () => {
  expect(formatThreadShareText(CONVERSATION, { hasBeginning: false, isUpToDate: true })).toBe(
    [
      "（注意：缺少更早的消息；不含还在写的回答。）",
      "我：> 引自助手的回答：\n> 月息1.5%\n\n对吗？",
      "我：再说说",
      "梧岚：- [ ] 核对原件\n\na.md\n\n三",
      "梧岚：四",
      "梧岚：五"
    ].join("\n\n")
  )
  expect(formatThreadShareText([message("1", "\n")], { hasBeginning: false, isUpToDate: false })).toBe("")
})
