import { LOAN_CASE } from "@quarnix/shared/steward-samples/stewardSample"
import { STEWARD_SAMPLES } from "@quarnix/shared/steward-samples/stewardSamples"
import type { PracticeCase } from "../practice/practiceCase.ts"
import { ofToday } from "./ofToday.ts"

const block = (kind: string, body: object) => `\`\`\`veskora:${kind}\n${JSON.stringify(body)}\n\`\`\``

const BRIEF = STEWARD_SAMPLES.find(({ kindKey }) => kindKey === "veskora:brief")!.assistantLead!

const FINDING = `顺便看到一件事。\n\n${block("finding", {
  lead: "新线索",
  tone: "blue",
  text: "贺临川名下的车辆上周办了抵押登记"
})}`

const CHOICE = `可以这样往下办。\n\n${block("choice", {
  reason: "两种办法都来得及",
  questions: [
    {
      prompt: "先办哪一件？",
      options: [
        { label: "先申请保全", description: "车辆可能很快转走", recommended: true },
        { label: "先催借条原件" }
      ]
    }
  ]
})}`

/** Matches what is asked, as "明天有开庭吗", and not "开庭前提醒我", which is to be done. */
const IS_QUESTION = /哪|几|多少|什么|吗|怎么样|[?？]/

/** The steward's replies. The first one whose words stand in the question is given. */
const REPLIES: ReadonlyArray<readonly [asked: RegExp, reply: string]> = [
  [/所有/, [BRIEF, FINDING, CHOICE].join("\n\n")],
  [/简报|盘点|今天/, BRIEF],
  [/发现|线索/, FINDING],
  [/选择|怎么办/, CHOICE]
]

/**
 * What the steward of a computer with these cases replies. Dates are counted from `firstDay`, as those of the cases. Without
 * the loan case, of which the replies above speak, there is nothing to report. `known` is what the computer knows about the
 * question.
 */
export const stewardReply = (
  asked: string,
  firstDay: number,
  cases: ReadonlyArray<PracticeCase>,
  files: ReadonlyArray<string> = [],
  known = ""
): string => {
  if (files.length > 0) return `收到${files.map((name) => `《${name}》`).join("")}，我先整理要点。`
  const reply = REPLIES.find(([words]) => words.test(asked))?.[1]
  if (reply === undefined) return IS_QUESTION.test(asked) ? known : `好的，我来办：**${asked.trim()}**`
  const knowsTheLoan = cases.some(({ key }) => key === LOAN_CASE.projectId)
  const report = knowsTheLoan ? ofToday(reply, firstDay) : "这台电脑上的案件没有新的情况。"
  return asked.includes("今天") ? `${known}\n\n${report}` : report
}
