import type { VeskoraReviewFinding } from "@quarnix/contracts/product/reviewMethods"

type Found = Omit<VeskoraReviewFinding, "findingId" | "decision" | "decisionNote">

const law = (text: string, verified = true) => ({ text, verified })

/** What a review looks into, one after the other, and what it finds there. Null where all is well. */
export const REVIEW_ITEMS: ReadonlyArray<Found | null> = [
  null,
  {
    riskLevel: "high",
    verdict: "risky",
    title: "预付款比例过高，且没有担保",
    explain: "签约后三日内支付 60%，对方不交货时只能事后追索。",
    originalContent: "甲方应于本合同签订后三日内向乙方支付合同总价的 60% 作为预付款。",
    suggestedContent:
      "甲方应于收到乙方开具的等额预付款保函后五个工作日内，向乙方支付合同总价的 30% 作为预付款。",
    clausePath: "第三条 付款方式",
    legalBasis: [law("《中华人民共和国民法典》第五百二十六条"), law("《中华人民共和国民法典》第五百二十七条")]
  },
  {
    riskLevel: "medium",
    verdict: "risky",
    title: "验收期限太短，逾期视为合格",
    explain: "设备需要试运行，三日内发现不了隐蔽的瑕疵。",
    originalContent: "甲方应在货到后三日内完成验收，逾期未提出异议的，视为验收合格。",
    suggestedContent:
      "甲方应在设备安装调试完成并连续试运行三十日后验收。隐蔽瑕疵不受前述期限限制，甲方可在质保期内随时提出。",
    clausePath: "第五条 验收",
    legalBasis: [law("《中华人民共和国民法典》第六百二十一条"), law("《中华人民共和国民法典》第六百二十二条")]
  },
  null,
  {
    riskLevel: "high",
    verdict: "unfair",
    title: "违约责任不对等",
    explain: "甲方逾期付款每日按千分之五计，乙方逾期交货却没有违约金。",
    originalContent: "甲方逾期付款的，每逾期一日，应按未付金额的千分之五向乙方支付违约金。",
    suggestedContent: "任何一方逾期履行的，每逾期一日，应按逾期部分金额的万分之五向对方支付违约金。",
    clausePath: "第八条 违约责任",
    legalBasis: [law("《中华人民共和国民法典》第五百八十五条")]
  },
  {
    riskLevel: "medium",
    verdict: "missing",
    title: "没有约定知识产权担保",
    explain: "设备内置软件如侵犯第三方权利，甲方可能被要求停止使用。",
    originalContent: null,
    suggestedContent:
      "乙方保证设备及其软件不侵犯任何第三方的知识产权。甲方因此受到索赔的，由乙方承担全部责任和费用。",
    clausePath: null,
    legalBasis: [law("《中华人民共和国民法典》第六百一十二条")]
  },
  {
    riskLevel: "medium",
    verdict: "risky",
    title: "争议由乙方所在地法院管辖",
    explain: "甲方需要到外地应诉，成本较高。",
    originalContent: "因本合同发生的争议，由乙方所在地人民法院管辖。",
    suggestedContent: "因本合同发生的争议，由合同签订地（甲方所在地）人民法院管辖。",
    clausePath: "第十一条 争议解决",
    legalBasis: [law("《中华人民共和国民事诉讼法》第三十五条", false)]
  },
  null,
  {
    riskLevel: "low",
    verdict: "needs_add",
    title: "没有写明送达地址",
    explain: "发出通知后，对方可能否认收到。",
    originalContent: null,
    suggestedContent: "双方确认首部所列地址和电子邮箱为有效送达地址，变更应提前五日书面通知对方。",
    clausePath: null,
    legalBasis: []
  },
  {
    riskLevel: "low",
    verdict: "unclear",
    title: "质保期的起点不明确",
    explain: "“交付”可以指到货，也可以指验收合格。",
    originalContent: "设备质保期为自交付之日起十二个月。",
    suggestedContent: "设备质保期为自最终验收合格之日起二十四个月。",
    clausePath: "第七条 质量保证",
    legalBasis: [law("《中华人民共和国民法典》第六百一十五条")]
  }
]

/** How the computer reads the contract, before it reviews it. */
export const CONTRACT_READING = {
  contractTypeLabel: "设备采购合同",
  summary: "甲方向乙方采购生产设备一套，乙方负责运输、安装和调试，分三期付款。",
  suggestedStance: "party_a",
  suggestedStanceReason: "案件的委托人是采购方",
  missingClauses: ["知识产权担保", "送达地址"],
  otherWarnings: ["附件二“技术参数”在正文中提到，但没有附上。"]
}
