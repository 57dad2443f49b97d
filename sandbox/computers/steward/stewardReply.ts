import { STEWARD_SAMPLES } from "@quarnix/shared/steward-samples/stewardSamples"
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

/** The steward's replies. The first one whose words stand in the question is given. */
const REPLIES: ReadonlyArray<readonly [asked: RegExp, reply: string]> = [
  [/所有/, [BRIEF, FINDING, CHOICE].join("\n\n")],
  [/简报|盘点|今天/, BRIEF],
  [/发现|线索/, FINDING],
  [/选择|怎么办/, CHOICE]
]

/** Dates in the reply are counted from `firstDay`, as those of the cases. */
export const stewardReply = (asked: string, firstDay: number, files: ReadonlyArray<string> = []): string => {
  if (files.length > 0) return `收到${files.map((name) => `《${name}》`).join("")}，我先整理要点。`
  const reply = REPLIES.find(([words]) => words.test(asked))?.[1]
  return reply === undefined ? `好的，我来办：**${asked.trim()}**` : ofToday(reply, firstDay)
}
