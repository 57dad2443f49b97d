/** Texts of the kinds that agents write at length. */
export interface LongReply {
  readonly name: string
  readonly head: string
  /** The parts of the text are counted from 1, and each says its number. */
  readonly part: (count: number) => string
  /** How many parts are there before the reply goes on growing. */
  readonly begun: number
}

const SENTENCES = [
  "本案的核心在于双方对履行事实的陈述不一致。",
  "现有材料能够证明合同成立，但对**履行期限**的变更缺少书面确认。",
  "根据《民法典》第六百七十五条，借款人应当按照约定的期限返还借款。",
  "云澜市青梧区人民法院在[2024]云01民初1号判决中持相同观点。",
  "**结论：**逾期利息可以自三月一日起按合同成立时一年期贷款市场报价利率的四倍计算。",
  "被告主张已经归还部分本金，但转账备注为“货款”，不能直接证明其主张。"
]

const sentences = (count: number) =>
  [0, 1, 2].map((next) => SENTENCES[(count * 3 + next) % SENTENCES.length]).join("")

const paragraph = (count: number) => `第 ${count} 段。${sentences(count)}\n\n`

const MIXED: ReadonlyArray<(count: number) => string> = [
  (count) => `## 第 ${count} 段：争议焦点\n\n`,
  paragraph,
  (count) => `> 第 ${count} 段。借款人未按照约定的期限返还借款的，应当按照约定支付逾期利息。\n\n`,
  (count) => `- 第 ${count} 段：见案件文件夹\n- 需要核对：**日期**、金额、签字人\n- 风险程度：中等\n\n`,
  paragraph,
  (count) => `\`\`\`\n第 ${count} 段：利息 = 本金 × 年利率 × 天数 ÷ 365\n\`\`\`\n\n`,
  (count) => `1. 第 ${count} 段：核对[合同](https://example.com/a/${count})原件\n2. 再计算 \`利息\`\n\n`
]

const table = (begun: number): LongReply => ({
  name: `表格 ${begun} 行`,
  head: "对照如下：\n\n| 序号 | 内容 | 金额 |\n| --- | --- | ---: |\n",
  part: (count) => `| 第 ${count} 段 | ${SENTENCES[count % SENTENCES.length]} | ${count * 1250}.00 |\n`,
  begun
})

const paragraphs = (begun: number): LongReply => ({
  name: `段落 ${begun} 段`,
  head: "",
  part: paragraph,
  begun
})

export const LONG_REPLIES: ReadonlyArray<LongReply> = [
  // 40 and 160 KB.
  paragraphs(130),
  paragraphs(520),
  table(20),
  table(120),
  {
    name: "清单 100 项",
    head: "要点如下：\n\n",
    part: (count) => `- 第 ${count} 段：${SENTENCES[1]}\n`,
    begun: 100
  },
  { name: "混排 120 段", head: "", part: (count) => MIXED[count % MIXED.length]!(count), begun: 120 },
  {
    name: "代码 600 行",
    head: "```\n",
    part: (count) => `第 ${count} 段：利息 = 本金 × 年利率 × 天数 ÷ 365\n`,
    begun: 600
  }
]

export const textOf = ({ head, part }: LongReply, parts: number): string =>
  head + Array.from(Array(parts).keys(), (index) => part(index + 1)).join("")
