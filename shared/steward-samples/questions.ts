import { cardSample, type StewardShowcaseEntry } from "./stewardSample.ts"

const BRIEF = {
  title: "今天的四件事",
  items: [
    {
      lead: "12/11",
      unit: "举证",
      tone: "danger",
      text: "周砚秋案举证期限届满，通话录音还没有转成文字",
      action: { label: "看日程", link: { type: "schedule" } }
    },
    {
      lead: "7 处",
      unit: "比对",
      tone: "amber",
      text: "南枝文创的插画比对已经交回，七处缺口一致",
      action: { label: "看案件", link: { type: "project", projectId: "著作权-南枝文创" } }
    },
    {
      lead: "4 万",
      unit: "待收",
      tone: "blue",
      text: "澄屿云仓的二审代理费，12 月 21 日到期",
      action: { label: "看账务", link: { type: "revenue" } }
    },
    { lead: "已办", tone: "ok", text: "许青棠案的出庭材料已经备齐" }
  ]
}

const brief: StewardShowcaseEntry = {
  id: "showcase-brief",
  category: "ask",
  kindLabel: "结构简报",
  kindKey: "veskora:brief",
  userPrompt: "今天有什么要紧的？",
  assistantLead: `最急的是**借款案的举证期限**。\n\n\`\`\`veskora:brief\n${JSON.stringify(BRIEF)}\n\`\`\``
}

export const QUESTION_SAMPLES = [
  cardSample(
    "ask",
    "ask_single",
    { kindLabel: "气泡单选", userPrompt: "对方想调解，帮我准备一下。" },
    {
      headline: "调解的底线",
      question: "调解时，赔偿金的底线定在哪里？",
      options: [
        { id: "eighty", label: "不低于八成", hint: "76,800 元，和近期同类案件接近", recommended: true },
        { id: "full", label: "全额，不让步", hint: "96,000 元，很可能谈不成" },
        { id: "client", label: "先问林知夏", hint: "我拟一条微信，等您看过再发" }
      ]
    }
  ),
  cardSample(
    "ask",
    "ask_multi",
    { kindLabel: "气泡多选", userPrompt: "给法院的材料里，要附哪些证据？" },
    {
      headline: "提交的证据",
      question: "这次一并提交哪些证据？",
      options: [
        { id: "contract", label: "劳动合同", recommended: true },
        { id: "salary", label: "工资明细" },
        { id: "notice", label: "解除通知" },
        { id: "chat", label: "聊天记录" }
      ]
    }
  ),
  cardSample(
    "ask",
    "ask_fill",
    { kindLabel: "气泡填空", userPrompt: "帮我算一下仲裁时效。" },
    {
      headline: "解除的日期",
      question: "林知夏是哪天收到解除通知的？",
      inputKind: "date",
      allowFreeText: true,
      payload: { placeholder: "例如 2026-12-20" }
    }
  ),
  brief
]
