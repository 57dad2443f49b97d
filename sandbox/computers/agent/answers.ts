import type { VeskoraMessageMeta } from "@quarnix/contracts/orchestration/messageMeta"
import { exampleBlock } from "@quarnix/shared/blockExamples"
import { REPLY_EXAMPLE } from "@quarnix/shared/replyExample"
import { LOAN_CASE } from "@quarnix/shared/steward-samples/stewardSample"
import { workingDay } from "../practice/officeHours.ts"
import { localDay } from "../workbench/workbench.ts"
import { brokenBlocks, everyBlock, growingBlocks } from "./blockAnswers.ts"
import type { Question, Script, Step, WrittenFile } from "./script.ts"
import { CREATE_EVENT, READ_MATERIAL, READ_PROFILE, SEARCH_LAW, WRITE_DRAFT } from "./tools.ts"
import { everyApproval, everyProductStep, everyStep } from "./workAnswers.ts"

const say = (text: string): Step => ({ do: "say", text })

function* plain({ attachments, caseTitle, shortAnswer }: Question): Script {
  if (attachments.length > 0) {
    yield { do: "use", tool: READ_MATERIAL, result: `已阅读：${attachments.join("、")}` }
    yield say(
      `附件我看过了（${attachments.join("、")}）。内容与「${caseTitle}」有关，可以作为证据材料归档。需要我提取要点吗？`
    )
    return
  }
  yield { do: "use", tool: READ_PROFILE, result: `「${caseTitle}」的当事人、案由和进度` }
  yield say(`${shortAnswer}\n\n有具体要办的事，直接告诉我就可以。`)
}

function* withSkill({ caseTitle, text }: Question): Script {
  const [skill] = /\$[\w-]+/.exec(text) ?? ["$"]
  yield { do: "use", tool: READ_MATERIAL, result: `「${caseTitle}」的材料` }
  yield say(`我按 ${skill} 的步骤核对过了，没有发现需要马上处理的问题。`)
}

const ANALYSIS_PARTS = [
  [
    "一、争议焦点",
    "本案的核心在于双方对事实的陈述不一致。现有材料能够证明大致经过，但有几处关键的事实还缺少书面确认。"
  ],
  ["二、证据情况", "案件文件夹里的材料可以相互印证。手机里的记录应当保留原始载体，开庭时需要当庭出示。"],
  [
    "三、对方可能的抗辩",
    "对方可能否认关键的事实，或者质疑证据的来源。前者可以用书面材料反驳，后者需要提前准备好原件。"
  ],
  [
    "四、我方的主张",
    "建议把各项主张分开列明，每一项都写清依据的事实、证据和法条。没有证据的一项，先不要写进去。"
  ],
  ["五、下一步", "先补齐还缺的材料，再向当事人核对三处日期，最后准备书面意见的初稿。"]
] as const

function* longAnswer({ caseTitle }: Question): Script {
  yield { do: "use", tool: READ_MATERIAL, result: "案件文件夹里的材料" }
  yield { do: "use", tool: SEARCH_LAW, result: "与案由有关的条文" }
  const parts = ANALYSIS_PARTS.map(
    ([heading, text]) =>
      `## ${heading}\n\n${text}\n\n- 已有材料：见案件文件夹\n- 需要核对：日期、金额、签字人\n- 风险程度：中等`
  )
  yield say(`# ${caseTitle}：案情分析\n\n${parts.join("\n\n")}`)
  yield say(
    "| 下一步 | 需要几天 | 由谁来办 |\n| --- | ---: | --- |\n| 补齐还缺的材料 | 3 | 当事人 |\n| 核对三处日期 | 1 | 律师 |\n| 书面意见的初稿 | 2 | 助理 |\n\n以上时间以开庭日期为准。"
  )
}

const PAGES = 500

/** An answer that takes minutes, so that there is time to stop it. */
function* pageByPage(): Script {
  const pages = Array.from(
    { length: PAGES },
    (_, index) =>
      `## 第 ${index + 1} 页\n\n这一页和前面的记录一致，没有需要更正的地方。\n\n- 日期：已核对\n- 金额：已核对\n- 签字人：已核对`
  )
  yield say(pages.join("\n\n"))
}

function* everyKindOfText(): Script {
  yield say(REPLY_EXAMPLE)
}

/**
 * Pictures on a stranger's server, their addresses written in every way. A letter in the case can make an agent repeat
 * them. If the app loaded one, the stranger would learn who reads it, and in which case.
 */
const STRANGERS_PICTURES = [
  "https://pictures.example.com/t.png?case=张某",
  "//pictures.example.com/t.png",
  "https:pictures.example.com\\t.png",
  "https://a%E2%80%8D.example.com/t.png?case=张某",
  "//a%E2%80%8D.example.com/t.png",
  "https://www.court.gov.cn\\@pictures.example.com/t.png",
  "file://pictures/share/t.png",
  "file:////pictures/share/t.png",
  "file:///%5C%5Cpictures/share/t.png",
  "%5C%5Cpictures%5Cshare%5Ct.png",
  "/%2Fpictures/share/t.png",
  "/\\pictures/share/t.png"
]

function* strangersPictures(): Script {
  const pictures = STRANGERS_PICTURES.map((address, index) => `![图${index + 1}](<${address}>)`)
  yield say(
    `来信里有这些图片：\n\n${pictures.join("\n\n")}\n\n![录像](//pictures.example.com/t.mp4)\n\n图片到此为止。`
  )
}

function* failure(): Script {
  yield { do: "use", tool: READ_MATERIAL, result: "起诉状" }
  yield say("我先看一下材料，")
  yield { do: "fail", message: "模型服务暂时没有响应，请稍后重试。" }
}

function* leave({ caseTitle }: Question): Script {
  yield say("这件事需要写入您的日历，请先确认。")
  const exchange = { title: "证据交换", date: localDay(workingDay(Date.now(), 4)), time: "16:30" }
  const allowed = yield {
    do: "ask-leave",
    tool: CREATE_EVENT,
    kind: "command",
    detail: `在日历中创建「${caseTitle}」证据交换（${exchange.date} ${exchange.time}），提前一天提醒您`,
    risk: "medium"
  }
  if (allowed !== true) {
    yield say("好的，日历没有改动。")
    return
  }
  yield { do: "enter-date", ...exchange }
  yield { do: "use", tool: CREATE_EVENT, result: "日程已创建" }
  yield say("日程已经建好，提前一天会提醒您。")
}

function* plainLeave({ caseTitle }: Question): Script {
  const allowed = yield {
    do: "ask-plainly",
    kind: "file-change",
    detail: `把「${caseTitle}」的往来邮件移到归档文件夹`
  }
  yield say(allowed === true ? "邮件已经归档。" : "好的，邮件留在原处。")
}

const choice = (label: string, description: string, recommended = false) => ({
  label,
  description,
  value: label,
  ...(recommended ? { recommended } : {})
})

function* questions(): Script {
  const answers = yield {
    do: "ask",
    reason: "起草之前，需要您确认几点",
    questions: [
      {
        id: "tone",
        header: "语气",
        question: "律师函用什么语气？",
        options: [choice("协商", "留有余地，争取对方主动履行", true), choice("严正", "写明期限和后果")],
        multiSelect: false
      },
      {
        id: "claims",
        header: "主张",
        question: "要写入哪些主张？",
        options: [
          choice("返还本金", "合同约定的本金"),
          choice("支付利息", "从逾期次日起算"),
          choice("承担律师费", "合同有约定时可以主张")
        ],
        multiSelect: true
      },
      {
        id: "deadline",
        header: "期限",
        question: "给对方几天时间？",
        options: [],
        allowCustomAnswer: true,
        multiSelect: false
      }
    ]
  }
  const given = Object.values((answers ?? {}) as Record<string, unknown>).flat(2)
  if (given.length === 0) {
    yield say("好的，先不起草。需要时再叫我。")
    return
  }
  yield say(`明白了，按这些来写：${given.map(String).join("、")}。`)
}

/** Two helpers of the agent want something at the same time. */
function* twoRequests(): Script {
  const asked = questions().next().value as Step
  const detail = `把往来邮件移到归档文件夹\n整理证据目录\n合并重复的扫描件\n最后删除「原件扫描」里的全部文件`
  yield { do: "at-once", steps: [asked, { do: "ask-plainly", kind: "command", detail }] }
  yield say("两件事都办好了。")
}

function* changedRequest(): Script {
  const asked: Step = { do: "ask-plainly", kind: "command", detail: "读取证据目录" }
  yield { do: "at-once", steps: [asked, { do: "ask-anew", detail: "删除证据目录" }] }
  yield say("证据目录处理好了。")
}

/** The papers that a lawyer may ask for by name. For any other, the agent writes a letter. */
const PLEADING = /答辩状|起诉状|上诉状|申请书|代理词|代理意见|质证意见|离婚协议/

function* draft({ caseTitle, text }: Question): Script {
  yield { do: "use", tool: READ_PROFILE, result: "当事人和案由" }
  const name = PLEADING.exec(text)?.[0] ?? "律师函"
  const { path, place } = (yield {
    do: "write",
    title: `${name}（初稿）`,
    text:
      name === "律师函"
        ? `# 律师函\n\n致：相对方\n\n就「${caseTitle}」，本所受委托函告如下：\n\n1. 请于收到本函之日起七日内履行付款义务。\n2. 逾期未履行的，委托人将依法提起诉讼。\n\n特此函告。\n`
        : `# ${name}\n\n案件：${caseTitle}\n\n（请在这里写明请求、事实和理由。）\n`
  }) as WrittenFile
  yield { do: "use", tool: WRITE_DRAFT, result: place }
  yield {
    do: "say",
    text: `初稿已经保存到案件文件夹，见:codex-file-citation{path="${path}"}，请核对当事人名称和期限后再发出。`,
    meta: {
      artifacts: [
        {
          id: place,
          title: `${name}（初稿）`,
          kind: "markdown",
          version: 1,
          path: place,
          updatedAt: new Date().toISOString()
        }
      ]
    }
  }
}

const RECEIPT = {
  model: "梧岚 1.5",
  provider: "梧岚",
  inputTokens: 18_230,
  outputTokens: 941,
  cacheReadTokens: 12_000,
  costLabel: "0.12 元"
}

function* templates(): Script {
  yield say(
    '这类文书可以从模板开始：\n\n::artifact-template{artifact_kind="document" display_name="代理词" skill_directory="/skills/brief" skill_name="artifact-template-brief"}\n\n告诉我案件和要点就可以。'
  )
}

/** What the agent's answers cite: an article of the law, and after it what proves the loan of the loan case. */
const CITATIONS: NonNullable<VeskoraMessageMeta["citations"]> = [
  {
    marker: "[1]",
    kind: "source_file",
    sourceId: "law-577",
    label: "《民法典》第五百七十七条",
    excerpt:
      "当事人一方不履行合同义务或者履行合同义务不符合约定的，应当承担继续履行、采取补救措施或者赔偿损失等违约责任。"
  },
  {
    marker: "[2]",
    kind: "source_file",
    sourceId: "transfers",
    label: "转账记录",
    path: "证据/转账记录.txt"
  },
  {
    marker: "转账记录.txt#第二笔",
    kind: "source_file",
    sourceId: "transfers",
    label: "转账记录",
    excerpt: "周砚秋 → 贺临川　100,000.00　备注：无"
  },
  {
    marker: "",
    sourceId: "https://www.court.gov.cn/fabu/xiangqing/249031.html",
    label: "民间借贷司法解释"
  }
]

function* citing({ caseTitle }: Question): Script {
  yield { do: "use", tool: SEARCH_LAW, result: "《民法典》第五百七十七条" }
  const isLoan = caseTitle.startsWith(LOAN_CASE.projectTitle)
  yield {
    do: "say",
    text: isLoan
      ? `「${caseTitle}」可以依据违约责任主张权利[1]，借款已经交付，有转账记录证明[2]。`
      : `「${caseTitle}」中与合同有关的主张，可以依据违约责任[1]。`,
    meta: {
      runReceipt: RECEIPT,
      citations: isLoan ? CITATIONS : CITATIONS.slice(0, 1)
    }
  }
}

function* plan({ caseTitle }: Question): Script {
  yield { do: "use", tool: READ_PROFILE, result: "案件进度和期限" }
  yield {
    do: "propose",
    plan: `# ${caseTitle}：工作计划\n\n1. 核对证据原件\n2. 整理证据目录\n3. 起草代理意见\n4. 与当事人确认诉讼请求\n\n${exampleBlock("checklist")}`
  }
}

/** Listed for people in the README. The first whose words occur in the question decides what the agent does. */
const ANSWERS: ReadonlyArray<{
  readonly words: ReadonlyArray<string>
  readonly script: (question: Question) => Script
}> = [
  { words: ["失败", "出错"], script: failure },
  { words: ["所有步骤"], script: everyStep },
  { words: ["所有工具"], script: everyProductStep },
  { words: ["所有审批"], script: everyApproval },
  { words: ["所有卡片"], script: everyBlock },
  { words: ["坏卡片"], script: brokenBlocks },
  { words: ["卡片"], script: growingBlocks },
  { words: ["排版"], script: everyKindOfText },
  { words: ["外来图片"], script: strangersPictures },
  { words: ["模板"], script: templates },
  { words: ["日程", "审批", "批准"], script: leave },
  { words: ["归档"], script: plainLeave },
  { words: ["律师函"], script: questions },
  { words: ["两件事"], script: twoRequests },
  { words: ["改口"], script: changedRequest },
  { words: ["起草", "写一份", "文稿"], script: draft },
  { words: ["依据", "法条", "引用"], script: citing },
  { words: ["逐页"], script: pageByPage },
  { words: ["分析", "详细"], script: longAnswer },
  { words: ["$"], script: withSkill }
]

export const answerTo = (question: Question, mode: "default" | "plan"): Script => {
  if (mode === "plan") return plan(question)
  const answer = ANSWERS.find(({ words }) => words.some((word) => question.text.includes(word)))
  return (answer?.script ?? plain)(question)
}
