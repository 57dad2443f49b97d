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
            text: "周女士您好，开庭那天请带上身份证、借条原件和转账用的那部手机。我提前四十分钟在青梧区法院的安检口等您。不用紧张，庭上我来说。"
          },
          {
            id: "formal",
            label: "正式",
            text: "周女士：开庭时请携带身份证、借条原件及转账手机，并提前四十分钟到达青梧区人民法院第三法庭。"
          }
        ]
      }
    }
  ),
  cardSample(
    "core",
    "deadline_add",
    { kindLabel: "期限推算", userPrompt: "对方的打卡汇总收到了，质证意见什么时候交？" },
    {
      ...LABOUR_CASE,
      headline: "拟加提醒：打卡汇总的质证意见，待您确认。",
      sources: [{ label: "打卡汇总.pdf" }],
      payload: {
        title: "质证意见截止",
        triggerLabel: "收到打卡汇总",
        triggerDate: "2026-12-08",
        periodLabel: "3 日",
        dueDate: "2026-12-11",
        rolloverNote: "收到当日不计入，从次日起算。最后一天是休息日的，顺延到下一个工作日。"
      }
    }
  ),
  cardSample(
    "core",
    "schedule_change",
    { kindLabel: "改期冲突", userPrompt: "法院来电话，借款案的庭要往后改三天。" },
    {
      ...LOAN_CASE,
      headline: "拟改日程：一审开庭延后",
      payload: {
        op: "reschedule",
        title: "一审开庭",
        from: { startsAt: "2026-12-25T09:30" },
        to: { startsAt: "2026-12-28T10:30" },
        location: "云澜市青梧区人民法院第三法庭",
        conflicts: ["南枝案的庭前会议（12 月 28 日 10:00）"]
      }
    }
  ),
  cardSample(
    "core",
    "evidence_gap",
    { kindLabel: "待补证据", userPrompt: "年休假工资这一项，证据够不够？" },
    {
      ...LABOUR_CASE,
      headline: "年休假工资还缺休假记录",
      payload: {
        claim: "支付未休年休假工资 5,517 元",
        missing:
          "工资明细和公司的打卡汇总都看不出她休过几天假。请林知夏找出请假的审批记录，或者申请由公司提交休假台账。"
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
    { kindLabel: "持续跟进", userPrompt: "法院组织调解有消息了，第一时间告诉我。" },
    {
      ...SALES_CASE,
      headline: "跟进二审的调解安排",
      payload: {
        title: "查二审调解",
        intervalHours: 12,
        endsOn: "2026-12-31",
        instruction:
          "每次查看法院的短信和调解平台的消息。有调解时间或者对方的报价，就马上提醒；没有变化不打扰。"
      }
    }
  ),
  cardSample(
    "core",
    "automation_add",
    { kindLabel: "定时安排", userPrompt: "以后每周给当事人报一次进展。" },
    {
      headline: "每周给当事人报一次进展",
      payload: {
        frequency: "weekly",
        startsAt: "2026-12-11T17:00",
        executionMode: "agent",
        agentInstruction:
          "给每位在办案件的当事人拟一条本周进展：办了什么、下一步是什么、需要他准备什么。等您看过再发。"
      }
    }
  ),
  cardSample(
    "core",
    "specialist_handoff",
    { kindLabel: "派给专业岗", userPrompt: "检测报告里有三组不合格，帮我看看经不经得起质证。" },
    {
      ...SALES_CASE,
      headline: "请证据分析核对检测报告",
      payload: {
        roleId: "evidence_analyst",
        taskTitle: "核对五组样品的承重检测",
        instruction: "逐组列出样品、方法和结论，标明对方可能质疑的地方，并给出回应。"
      }
    }
  )
]
