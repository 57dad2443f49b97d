import { blockFence } from "@quarnix/shared/blockExamples"
import type { PastConversation } from "../practiceCase.ts"

// What agents write when nobody has told them how: blanks, tags, numbers in place of texts, lists that begin anywhere.

const DRAFTING: PastConversation = {
  title: "起草和解协议（第3、7、12条）",
  put: "pinned",
  turns: [
    {
      daysAgo: 6,
      ask: "按下面几项起草，编号照清单：\n\n3. 银行流水\n7. 借条原件\n12. 聊天记录\n\n甲方先空着：________，乙方<待定>。",
      answer: `编号照您的清单保留：

3. 银行流水，由原告提交
7. 借条原件，见[借条](./证据/借条.pdf)
12. 聊天记录，另附光盘

甲方：________，身份证号：________。
乙方：________，身份证号：________。

借款金额：____元（大写：____）。

This Agreement is made between <Party A> and <Company Name>, dated <date>.

对方发来的是[合同](证据/合同\u202efdp.apk)，欠款如下：

本金 100,000元
+ 利息 5,000元
- 已付 20,000元
= 85,000元

原告<A>诉被告<B>的案号为(2026)京0105民初12号，关联案件为民初***号、京0106民初***号。`
    },
    {
      daysAgo: 5,
      ask: "刑事部分怎么写？",
      answer:
        "判决主文照抄：被告人张*、李*、王*犯盗窃罪，处3~5年有期徒刑以下的刑罚。\n\n应返还本金。3.45%为LPR。\n\n1.5倍计算。\n\n赃款进入 6222****1234，手机138****5678。"
    }
  ]
}

const MERGED_TABLE = `<table>
<tr><th rowspan="2">年度</th><th colspan="2">金额（元）</th></tr>
<tr><th>应付</th><th>已付</th></tr>
<tr><td>2024</td><td>5000</td><td>1200</td></tr>
<tr><td>2025</td><td colspan="2">8000（未付）</td></tr>
</table>`

const CALCULATING: PastConversation = {
  title: "工资和利息怎么算 6222****1234",
  turns: [
    {
      daysAgo: 4,
      ask: "日工资怎么算，逐年列出来。",
      answer: `日工资为 \`8000/21.75\`，不含税价为 \`100/1.06\`，所属期为 \`2024/12.25\`，另见\`月工资/21.75\`。

逐年金额如下：

${MERGED_TABLE}

以上共<b>13000</b>元，换行<br>再列一行。`
    },
    {
      daysAgo: 3,
      ask: "做成卡片。",
      answer: [
        "金额都在这里。",
        blockFence("summary", {
          items: [
            { label: "本金", value: 500000 },
            { label: "利率", value: "月息0.05%" },
            { label: "收款账户", value: "6222****1234，手机138****5678" },
            { label: "甲方", value: "________" }
          ]
        }),
        blockFence("calc", {
          title: "本息合计",
          items: [
            { label: "本金", amount: 500000 },
            { label: "利息", formula: "500000 × 10% × 6/10", amount: "3万元" }
          ],
          total: { label: "合计", amount: "53万元" }
        }),
        blockFence("chart", {
          type: "line",
          title: "日利率",
          unit: "%",
          categories: [2023, 2024, 2025],
          series: [{ name: "约定", values: [0.0005, 0.0004, "0.0003"] }]
        })
      ].join("\n\n")
    }
  ]
}

const DRAWING = `<svg viewBox="0 0 360 150" aria-label="上诉流程">
<g class="node c-blue"><rect x="10" y="20" width="160" height="90" rx="10"/><text x="90" y="50" text-anchor="middle"><tspan x="90">一审判决</tspan><tspan x="90" dy="24">十五日内上诉</tspan></text></g>
<line class="edge" x1="170" y1="65" x2="190" y2="65"/>
<g class="node c-teal"><rect x="190" y="20" width="160" height="90" rx="10"/><text x="270" y="50" text-anchor="middle"><tspan x="270">二审</tspan><tspan x="270" dy="24">三个月内审结</tspan></text></g>
</svg>`

const COMPARING: PastConversation = {
  title: "对照双方主张",
  turns: [
    {
      daysAgo: 2,
      ask: "把双方的说法对照一下，列出风险。",
      answer: [
        blockFence("matrix", {
          columns: ["原告主张", "被告抗辩"],
          rows: [
            { cells: ["本金", "借款50万元", "已还20万元"] },
            { cells: ["利息", "年利率10％", "没有约定利息"] },
            { cells: ["期限", "{-30} 到期", "口头延长一年"] }
          ]
        }),
        blockFence("risks", {
          items: [
            { title: "诉讼时效可能已经届满", level: "极高", detail: "最后一次催款在 {-1060}" },
            { title: "利息没有书面约定", level: "较高" },
            { title: "收据没有日期", level: "low" }
          ]
        }),
        blockFence("evidence", {
          items: [
            { name: "借条", form: "原件", purpose: "证明借款500000元", status: 1 },
            { name: "银行回单", form: 3, purpose: "证明交付" }
          ]
        }),
        blockFence("svg", DRAWING)
      ].join("\n\n")
    }
  ]
}

/** What a phone sends where its user has quoted an answer. */
const quoted = (text: string): string => {
  const fields = new URLSearchParams({ text, start: "0", end: String(text.length), prefix: "", suffix: "" })
  return `[Assistant quote](orvel-citation://v1/computer/thread/message?${fields})`
}

/** Longer than anybody shows whole. */
const LONG_PROVISION = Array.from(
  { length: 60 },
  (_, index) => `（${index + 1}）当事人对第${index + 1}项事实有争议的，应当提供原件或者原物。`
).join("")

const QUOTING: PastConversation = {
  title: "利率和证据规则",
  turns: [
    {
      daysAgo: 1,
      ask: `${quoted("年利率3.85%，自2024-12-20起*计算*")}这一段有依据吗？`,
      answer: blockFence("citation", {
        items: [
          { law: "《关于民事诉讼证据的若干规定》", article: "第九十九条", text: LONG_PROVISION },
          { law: "《民法典》", article: 667, text: "借款合同是借款人向贷款人借款的合同。" }
        ]
      })
    }
  ]
}

const PERIODS: PastConversation = {
  title: "接下来的期限",
  turns: [
    {
      daysAgo: 1,
      ask: "把期限都列出来，我要放进日程。",
      answer: blockFence("steps", {
        title: "从判决到执行",
        items: [
          { title: "上诉", deadline: "{-5}收到判决书，上诉15日" },
          { title: "答辩", deadline: "昨天收到起诉状副本，15日内答辩" },
          { title: "开庭", deadline: "28日开庭" },
          { title: "提交证据", deadline: "①1月8日前提交证据" },
          { title: "申请再审", deadline: "裁判生效后六个月内" },
          { title: "取消的庭", deadline: "原定1月15日开庭取消" },
          { title: "申请执行", deadline: "履行期限届满之日起二年" }
        ]
      })
    }
  ]
}

const SOURCES: PastConversation = {
  title: "判决里怎么说的",
  turns: [
    {
      daysAgo: 1,
      ask: "这些说法的出处在哪里？",
      answer: "双方有借贷的合意[1]，法院已判决[3]，对方在微信里承认欠款[5]，没有提到的出处是[2]。",
      meta: {
        citations: [
          {
            marker: "[1]",
            kind: "source_file",
            sourceId: "iou",
            label: "借条",
            excerpt: "今借到苏晓棠五十万元。"
          },
          {
            marker: "[3]",
            kind: "source_file",
            sourceId: "verdict",
            label: "判决书",
            excerpt: "本院认为，借贷关系成立。"
          },
          {
            marker: "[5]",
            kind: "source_file",
            sourceId: "chat",
            label: "微信记录",
            excerpt: "陆既明：钱我会还的。"
          }
        ],
        artifacts: ["判决书.ofd", "证据目录.et", "代理词"].map((title, index) => ({
          id: `untidy-${index}`,
          title,
          kind: "document",
          path: `证据/${title}${title === "代理词" ? ".wps" : ""}`
        }))
      }
    }
  ]
}

export const UNTIDY_REPLIES: ReadonlyArray<PastConversation> = [
  DRAFTING,
  CALCULATING,
  COMPARING,
  PERIODS,
  SOURCES,
  QUOTING
]
