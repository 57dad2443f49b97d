import { cardSample, LABOUR_CASE, SALES_CASE } from "./stewardSample.ts"

export const FINANCE_SAMPLES = [
  cardSample(
    "finance",
    "fee_request",
    { kindLabel: "请款函", userPrompt: "澄屿云仓的二审代理费该收了，写封请款函。" },
    {
      ...SALES_CASE,
      headline: "拟请款：二审代理费",
      payload: {
        amountCents: 4_000_000,
        dueOn: "2026-12-21",
        stageLabel: "二审代理费",
        letterText:
          "澄屿云仓储运有限公司：\n\n贵司与万榆建材有限公司买卖合同纠纷一案，二审已经立案。依据委托代理合同第五条，请于 2026 年 12 月 21 日前支付二审代理费 40,000 元。\n\n发票随本函一并寄出。付款后请回复本函。\n\n如对金额或者期限有疑问，请随时与我联系。感谢贵司一直以来的信任。"
      }
    }
  ),
  cardSample(
    "finance",
    "payment_record",
    { kindLabel: "入账登记", userPrompt: "林知夏说尾款转了，帮我对一下。" },
    {
      ...LABOUR_CASE,
      headline: "收到林知夏的尾款",
      payload: {
        amountCents: 650_050,
        receivedOn: "2026-12-08",
        method: "银行转账",
        reference: "尾号 4471"
      }
    }
  )
]
