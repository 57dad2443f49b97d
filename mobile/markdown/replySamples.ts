import { REPLY_EXAMPLE } from "@quarnix/shared/replyExample"

const CODE = `可以把下面的内容保存为\`deadlines.json\`：

\`\`\`json
{ "case": "（2024）京0105民初123号", "deadline": "2024-05-06", "paid": true, "fee": 8800 }
\`\`\`

\`\`\`python
def interest(principal, rate, days):
    """逾期利息，保留两位小数"""
    return round(principal * rate * days / 365, 2)
\`\`\``

const ANALYSIS = `
## 二、分析意见

关于合同的效力，双方在签订时均具有相应的民事行为能力，意思表示真实，内容不违反法律、行政法规的强制性规定，**应当认定有效**。被告主张签字系他人代签，但未申请笔迹鉴定，也没有提供相反证据，其抗辩难以成立。

关于款项的交付，原告提交了银行转账凭证和当日的聊天记录，两者在时间、金额上能够相互印证。第二笔转账没有备注，被告称其为货款，但双方此前没有买卖关系，被告也未能说明货物的名称、数量和交付方式。

关于逾期利息，合同约定的月利率折合年利率为12%，低于合同成立时一年期贷款市场报价利率的四倍，可以按照约定主张。逾期之后合同没有另行约定的，仍按约定利率计算，直到实际清偿之日。

关于诉讼时效，原告在履行期限届满后多次以短信和快递催收，被告于2024年3月回复“再宽限几天”，时效自该日起重新计算，本案起诉时尚未届满。

综上，建议按照下列顺序准备：先补齐收款账户的流水，再核对三处日期，最后完成代理意见的初稿。
`

/** 40 KB, as agents write when they are asked for everything; without pictures. */
const LONG = (REPLY_EXAMPLE.replace(/^!\[.*\n\n/gm, "") + ANALYSIS).repeat(14)

export const REPLY_SAMPLES = [
  { id: "opinion", label: "法律意见", text: REPLY_EXAMPLE },
  { id: "code", label: "代码", text: CODE },
  { id: "long", label: "长文", text: LONG }
] as const
