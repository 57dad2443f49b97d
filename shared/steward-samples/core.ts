import { cardSample, LABOUR_CASE, LOAN_CASE, SALES_CASE } from "./stewardSample.ts"

export const CORE_SAMPLES = [
  cardSample(
    "core",
    "outbound_message",
    { kindLabel: "对外话术", userPrompt: "周女士问开庭要带什么，帮我回她一句。" },
    {
      ...LOAN_CASE,
      headline: "拟发话术：告诉周女士开庭要带的材料",
      sources: [{ label: "开庭传票.pdf" }],
      payload: {
        recipient: "周砚秋",
        channel: "wechat",
        selectedVariantId: "warm",
        variants: [
          {
            id: "warm",
            label: "亲切",
            text: "周女士您好，周一上午九点半在青梧区法院第三法庭开庭。请带上身份证、借条原件和转账用的那部手机，我八点五十在安检口等您。不用紧张，庭上我来说。"
          },
          {
            id: "formal",
            label: "正式",
            text: "周女士：本案定于 12 月 14 日 9:30 在青梧区人民法院第三法庭开庭。请携带身份证、借条原件及转账手机，并提前四十分钟到达。"
          }
        ]
      }
    }
  ),
  cardSample(
    "core",
    "deadline_add",
    { kindLabel: "期限推算", userPrompt: "一审判决今天收到了，上诉期到哪天？" },
    {
      ...LABOUR_CASE,
      headline: "拟加提醒：一审判决的上诉期，待您确认。",
      sources: [{ label: "民事判决书.pdf" }],
      payload: {
        title: "上诉期届满",
        triggerLabel: "判决书送达",
        triggerDate: "2026-12-09",
        periodLabel: "15 日",
        dueDate: "2026-12-24",
        rolloverNote: "送达当日不计入，从次日起算。最后一天是工作日，不顺延。"
      }
    }
  ),
  cardSample(
    "core",
    "schedule_change",
    { kindLabel: "改期冲突", userPrompt: "法院来电话，说下周的庭要改到周二下午。" },
    {
      ...LOAN_CASE,
      headline: "拟改日程：开庭改到周二下午",
      payload: {
        op: "reschedule",
        title: "开庭",
        from: { startsAt: "2026-12-14T09:30" },
        to: { startsAt: "2026-12-15T14:00" },
        location: "云澜市青梧区人民法院第三法庭",
        conflicts: ["林知夏案的仲裁调解（12 月 15 日 14:30）"]
      }
    }
  ),
  cardSample(
    "core",
    "evidence_gap",
    { kindLabel: "待补证据", userPrompt: "加班费这一项，证据够不够？" },
    {
      ...LABOUR_CASE,
      headline: "加班费还缺考勤记录",
      payload: {
        claim: "支付加班工资 21,600 元",
        missing:
          "现有证据只有工资明细，看不出每天的上下班时间。请林知夏导出近一年的打卡记录，或者申请由公司提交考勤表。"
      }
    }
  ),
  cardSample(
    "core",
    "memory_remember",
    { kindLabel: "记住偏好", userPrompt: "以后给法官的材料，一律用四号仿宋。" },
    {
      headline: "给法院的材料用四号仿宋",
      payload: {
        title: "文书格式",
        detail: "提交法院的文书：正文四号仿宋，行距 28 磅，页码居中。给当事人的不受影响。"
      }
    }
  ),
  cardSample(
    "core",
    "routine_add",
    { kindLabel: "持续跟进", userPrompt: "二审立案有消息了，第一时间告诉我。" },
    {
      ...SALES_CASE,
      headline: "跟进二审的立案进展",
      payload: {
        title: "查二审立案",
        intervalHours: 12,
        endsOn: "2026-12-31",
        instruction:
          "每次查看法院的短信和网上立案的状态。有案号、承办法官或者开庭时间，就马上提醒；没有变化不打扰。"
      }
    }
  ),
  cardSample(
    "core",
    "automation_add",
    { kindLabel: "定时安排", userPrompt: "每周一早上，把这一周要开的庭列给我。" },
    {
      headline: "每周一早上列出一周的庭",
      payload: {
        frequency: "weekly",
        startsAt: "2026-12-14T08:00",
        executionMode: "agent",
        agentInstruction: "列出本周所有开庭和期限，每个庭附上地点、要带的原件和还没有准备好的事项。"
      }
    }
  ),
  cardSample(
    "core",
    "specialist_handoff",
    { kindLabel: "派给专业岗", userPrompt: "检测报告有三份，帮我看看互相有没有矛盾。" },
    {
      ...SALES_CASE,
      headline: "请证据分析比对三份检测报告",
      payload: {
        roleId: "evidence_analyst",
        taskTitle: "比对三份承重检测报告",
        instruction: "逐项列出样品、方法和结论的差异，标明哪一份对我方有利，并给出质证意见。"
      }
    }
  )
]
