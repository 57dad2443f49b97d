// What an agent writes into its replies: the sandbox's agent says it, and the gallery shows how it is drawn.

const ARROWS = `<svg viewBox="0 0 640 300" aria-label="劳动争议的处理程序">
<defs><marker id="arrow" viewBox="0 0 10 10" refX="9" refY="5" markerWidth="7" markerHeight="7" orient="auto"><path d="M0 0L10 5L0 10z"/></marker></defs>
<g class="node c-blue"><rect x="20" y="30" width="170" height="64" rx="10"/><text class="th" x="105" y="58" text-anchor="middle">劳动仲裁</text><text class="ts" x="105" y="78" text-anchor="middle">申请时效一年</text></g>
<line class="edge" x1="190" y1="62" x2="232" y2="62" marker-end="url(#arrow)"/>
<g class="node c-teal"><rect x="236" y="30" width="170" height="64" rx="10"/><text class="th" x="321" y="58" text-anchor="middle">一审</text><text class="ts" x="321" y="78" text-anchor="middle">收到裁决十五日内</text></g>
<line class="edge" x1="406" y1="62" x2="448" y2="62" marker-end="url(#arrow)"/>
<g class="node c-amber"><rect x="452" y="30" width="170" height="64" rx="10"/><text class="th" x="537" y="58" text-anchor="middle">二审</text><text class="ts" x="537" y="78" text-anchor="middle">收到判决十五日内</text></g>
<path class="edge" d="M105 94V170H232" marker-end="url(#arrow)"/>
<g class="node c-green"><rect x="236" y="140" width="170" height="64" rx="10"/><text class="th" x="321" y="168" text-anchor="middle">调解</text><text class="ts" x="321" y="188" text-anchor="middle">各阶段均可</text></g>
<g class="node c-red"><circle cx="537" cy="172" r="36"/><text x="537" y="176" text-anchor="middle">执行</text></g>
<g class="node c-gray"><polygon points="321,232 400,262 321,292 242,262"/><text x="321" y="266" text-anchor="middle">结案归档</text></g>
<polyline class="edge" points="537,94 537,132" marker-end="url(#arrow)"/>
</svg>`

/** The body of a block of each kind, by the word for it. */
export const BLOCK_EXAMPLES = {
  summary: {
    items: [
      { label: "案由", value: "劳动合同纠纷", hint: "一审，适用简易程序" },
      { label: "当事人", value: "**张某某**（劳动者）诉北京某某科技有限公司" },
      { label: "争议金额", value: "¥238,379.31", hint: "含违法解除赔偿金 `2N` 与未休年休假工资" },
      { label: "开庭", value: "2026年3月16日 9:30，第十二法庭" }
    ]
  },
  timeline: {
    items: [
      { date: "2025-11-03", title: "公司发出解除通知", detail: "理由为“严重违反规章制度”", tone: "done" },
      { date: "2025-12-20", title: "申请劳动仲裁", detail: "主张违法解除赔偿金", tone: "done" },
      { date: "2026-02-10", title: "收到仲裁裁决书", detail: "支持 **12 万元**，其余驳回" },
      { date: "2026-02-25", title: "起诉期限届满", detail: "逾期裁决书即发生法律效力", tone: "risk" }
    ]
  },
  matrix: {
    columns: ["争议点", "我方主张", "对方主张", "证据"],
    rows: [
      { cells: ["解除是否合法", "规章制度未经民主程序", "员工手册已签收", "签收单、公示截图"], tone: "risk" },
      { cells: ["月工资标准", "含季度奖金，¥15,500", "仅基本工资，¥9,000", "银行流水"], tone: "done" },
      { cells: ["年休假", "三年共 15 天未休", "", "考勤记录"] }
    ]
  },
  calc: {
    title: "违法解除赔偿金",
    items: [
      { label: "月平均工资", formula: "186,000 ÷ 12", amount: "¥15,500.00" },
      { label: "工作年限", formula: "2019年4月 — 2025年11月", amount: "7 个月" },
      { label: "经济补偿", formula: "15,500 × 7", amount: "¥108,500.00" }
    ],
    total: { label: "赔偿金（2 倍）", amount: "¥217,000.00" },
    note: "未计入年休假工资；月工资高于当地社平三倍时封顶。"
  },
  risks: {
    verdict: "胜诉把握较大，重点补强规章制度的**公示证据**。",
    score: 72,
    items: [
      { title: "员工手册有签收记录", level: "high", detail: "需核对签名真伪，必要时申请鉴定" },
      { title: "奖金是否计入工资基数", level: "medium", detail: "各地裁判口径不一" },
      { title: "证人可能不出庭", level: "low" }
    ]
  },
  checklist: {
    items: [
      { text: "核对劳动合同原件", done: true },
      { text: "调取近 12 个月**银行流水**", done: true },
      { text: "整理微信聊天记录，保留原始载体并准备当庭出示" },
      { text: "向当事人确认离职时间" }
    ]
  },
  citation: {
    items: [
      {
        law: "《中华人民共和国劳动合同法》",
        article: "第八十七条",
        text: "用人单位违反本法规定解除或者终止劳动合同的，应当依照本法第四十七条规定的经济补偿标准的二倍向劳动者支付赔偿金。",
        note: "本案赔偿金的请求权基础。"
      },
      {
        law: "《中华人民共和国劳动合同法》",
        article: "第四条",
        text: "用人单位应当将直接涉及劳动者切身利益的规章制度公示，或者告知劳动者。"
      },
      { law: "《中华人民共和国劳动争议调解仲裁法》", article: "第五十条" }
    ]
  },
  evidence: {
    items: [
      { name: "劳动合同", form: "原件", purpose: "证明劳动关系及约定的**月工资**", status: "对方认可" },
      {
        name: "解除劳动合同通知书",
        form: "复印件",
        purpose: "证明解除的时间和理由",
        status: "对关联性有异议",
        note: "原件在当事人处"
      },
      { name: "工作群聊天记录", form: "电子数据" }
    ]
  },
  steps: {
    title: "起诉到开庭",
    items: [
      { title: "准备起诉状和证据目录", done: true },
      {
        title: "向基层人民法院起诉",
        deadline: "收到裁决书之日起十五日内",
        detail: "被告住所地或合同履行地均可"
      },
      { title: "提交证据", deadline: "明天下班前", detail: "逾期可能不予采纳" },
      { title: "开庭", deadline: "3月16日开庭" },
      { title: "履行判决", deadline: "4月10日前付款，4月20日前交房" }
    ]
  },
  chart: {
    type: "bar",
    title: "近四年同类案件的支持金额",
    xLabel: "年份",
    yLabel: "平均金额",
    unit: "万元",
    categories: ["2022", "2023", "2024", "2025"],
    series: [
      { name: "仲裁", values: [6.2, 7.1, 7.8, 8.4] },
      { name: "一审", values: [7.5, 8.3, null, 10.2] }
    ],
    note: "按公开裁判文书统计，仅供参考。"
  },
  svg: ARROWS,
  choice: {
    reason: "起诉状的诉讼请求有两种写法",
    questions: [
      {
        title: "请求",
        prompt: "以哪一项作为**主要请求**？",
        options: [
          { label: "违法解除赔偿金", description: "举证充分，金额较高", recommended: true },
          { label: "继续履行合同", description: "当事人需愿意回去上班" }
        ]
      },
      {
        title: "一并主张",
        prompt: "还要一并主张哪些款项？",
        multiSelect: true,
        options: [{ label: "未休年休假工资" }, { label: "加班费" }, { label: "季度奖金" }]
      }
    ]
  }
} as const

/** A block as it stands in a reply. */
export const blockFence = (kind: string, body: unknown): string =>
  `\`\`\`veskora:${kind}\n${typeof body === "string" ? body : JSON.stringify(body, null, 2)}\n\`\`\``

export type BlockKind = keyof typeof BLOCK_EXAMPLES

export const BLOCK_KINDS = Object.keys(BLOCK_EXAMPLES) as ReadonlyArray<BlockKind>

export const exampleBlock = (kind: BlockKind): string => blockFence(kind, BLOCK_EXAMPLES[kind])
