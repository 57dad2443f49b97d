import { BLOCK_KINDS, type BlockKind, exampleBlock } from "@quarnix/shared/blockExamples"
import { REPLY_EXAMPLE } from "@quarnix/shared/replyExample"
import type { Answer, AnswerStep } from "./answer.ts"
import type { Asked } from "./conversation.ts"

const say = (text: string): AnswerStep => ({ do: "say", text })
const call = (tool: string, input: object): AnswerStep => ({ do: "call", tool, input })

/** Says how to ask about a case. The phone's own answers know of none. */
const HOW_TO_ASK_ABOUT_CASE = "要问自己的案件，请连上电脑，在新会话里先选好案件。"

function* plain({ question }: Asked): Answer {
  yield { do: "think", text: "这是一个一般性的问题，不需要检索。" }
  const asked = Array.from(question).slice(0, 20).join("")
  yield say(`关于「${asked}」，这里只有示范回答：先确认事实和时间，再看有没有约定。\n\n`)
  yield say(HOW_TO_ASK_ABOUT_CASE)
}

const oneCard = (kind: BlockKind) =>
  function* (): Answer {
    yield say(`这里看不到您的案件，先看一个虚构的例子。\n\n${exampleBlock(kind)}\n\n${HOW_TO_ASK_ABOUT_CASE}`)
  }

function* checksResult({ question }: Asked): Answer {
  const result = /^结果：(.+)$/m.exec(question)?.[1] ?? "这个结果"
  yield say(`按您填写的内容核对了一遍：${result}，与计算步骤一致。\n\n`)
  yield say("依据是否适用，还要看合同有没有另外约定，以及起算的日期能不能证明。")
}

function* everyCard(): Answer {
  yield say(BLOCK_KINDS.map(exampleBlock).join("\n\n"))
}

function* brokenCard(): Answer {
  yield say(
    `这一块写坏了：\n\n\`\`\`veskora:summary\n{"items": [{"label": "案由"\n\`\`\`\n\n${exampleBlock("checklist")}`
  )
}

function* everyKindOfText(): Answer {
  yield say(REPLY_EXAMPLE)
}

/** Has the model look something up. It says a word first, so that it can be seen how the two parts of the answer are joined. */
const looksUp = (tool: string, input: object) =>
  function* ({ found, mayCall }: Asked): Answer {
    if (found.length === 0 && mayCall) {
      yield { do: "think", text: "需要先核对资料。" }
      yield say("我先查一下。")
      yield call(tool, input)
      return
    }
    const line = found[0]?.split("\n").find((each) => /^(?:1\. |【条文】)/.test(each))
    yield say(`查到的资料如下，请核对后使用。\n\n${line ?? "资料见检索记录。"}`)
  }

function* article({ found, mayCall }: Asked): Answer {
  if (found.length === 0 && mayCall) {
    yield call("law_get_article", { title: "民法典", article: 577 })
    return
  }
  const text = found[0]?.split("【条文】\n")[1]?.split("\n---")[0] ?? "没有取到条文。"
  yield say(`《民法典》第五百七十七条规定：\n\n> ${text}`)
}

function* neverContent({ found }: Asked): Answer {
  yield call("web_search", { query: `公开裁判 第${found.length + 1}页` })
}

const PARAGRAPH =
  "双方的权利义务以合同约定为准；没有约定或者约定不明的，可以协议补充，不能达成补充协议的，按照合同相关条款或者交易习惯确定。"

function* cutOnce({ continuations }: Asked): Answer {
  if (continuations > 0) {
    yield say("的约定处理。以上是全部内容。")
    return
  }
  yield say(`${PARAGRAPH}违约责任按照第八条`)
  return "length"
}

function* cutAlways(): Answer {
  yield say(PARAGRAPH)
  return "length"
}

function* failsMidway(): Answer {
  yield say("先看合同的效力，")
  yield { do: "fail", code: "upstream_failed" }
}

function* expiresMidway(): Answer {
  yield say("先看合同的效力，")
  yield { do: "fail", code: "token_expired" }
}

function* breaksOff(): Answer {
  yield say("先看合同的效力，再看")
  yield { do: "fall silent" }
}

function* filtered(): Answer {
  yield say("被告人的行为不构成犯罪，理由有三：一、")
  return "content_filter"
}

/** The model has nothing more to say once it has looked something up. */
function* findsNoWords({ found }: Asked): Answer {
  if (found.length > 0) return
  yield say("我先查一下。")
  yield call("web_search", { query: "违约金" })
}

function* torn(): Answer {
  yield { do: "say", text: "每个字都分两次送到：𠮷野家。", isTorn: true }
}

function* slow(): Answer {
  for (const sentence of PARAGRAPH.repeat(8).split(/(?<=[，。；])/)) {
    yield say(sentence)
    yield { do: "wait", ms: 400 }
  }
}

/** Listed for people in the README. The first whose words occur in the question decides what the model does. */
const ANSWERS: ReadonlyArray<readonly [words: ReadonlyArray<string>, answer: (asked: Asked) => Answer]> = [
  [["登录过期"], expiresMidway],
  [["失败", "出错"], failsMidway],
  [["断线"], breaksOff],
  [["没有下文"], findsNoWords],
  [["半个字"], torn],
  [["慢"], slow],
  [["不停"], neverContent],
  [["超长"], cutAlways],
  [["长文"], cutOnce],
  [["过滤"], filtered],
  [["所有卡片"], everyCard],
  [["坏卡片"], brokenCard],
  [["排版"], everyKindOfText],
  [["查案号"], looksUp("web_search", { query: "〔2026〕沪0105民初1234号 进展" })],
  [["查电话"], looksUp("web_search", { query: "１３８００１３８０００ 是谁" })],
  [["查解释"], looksUp("web_search", { query: "法释（2020）17号 原文" })],
  [["法条", "第577条"], article],
  [["类案", "裁判"], looksUp("law_search_article", { query: "违约金过高如何调整" })],
  [["搜索", "最新"], looksUp("web_search", { query: "民间借贷 最新司法解释", count: 3 })],
  [["手机计算器"], checksResult],
  [["概况"], oneCard("summary")],
  [["时间线", "经过"], oneCard("timeline")],
  [["对照", "对比"], oneCard("matrix")],
  [["计算", "赔偿"], oneCard("calc")],
  [["风险"], oneCard("risks")],
  [["证据"], oneCard("evidence")],
  [["清单"], oneCard("checklist")],
  [["引用", "依据"], oneCard("citation")],
  [["步骤", "程序"], oneCard("steps")],
  [["图表", "历年"], oneCard("chart")],
  [["示意图", "流程图"], oneCard("svg")],
  [["怎么办", "选择"], oneCard("choice")]
]

export const answerTo = (asked: Asked): Answer => {
  const found = ANSWERS.find(([words]) => words.some((word) => asked.question.includes(word)))
  return (found?.[1] ?? plain)(asked)
}
