import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"

// What the register knows of the cases beside what stands in their folders. Invented, like everything here.

type Contact = VeskoraCaseOverview["courtContacts"][number]

interface CaseFacts {
  readonly amountInDisputeCents: number | null
  /** The case's number at court. As in every text of a case, {n} stands for a date, of which only the year is kept here. */
  readonly caseNumber: string | null
  readonly summary: string
}

const NOTHING: CaseFacts = { amountInDisputeCents: null, caseNumber: null, summary: "" }

const FACTS: ReadonlyMap<string, CaseFacts> = new Map([
  [
    "劳动争议-林知夏",
    {
      amountInDisputeCents: 119_517_00,
      caseNumber: "云青劳人仲案〔{-70}〕318号",
      summary:
        "林知夏任门店运营主管，公司以业务调整为由当日通知解除，并拖欠两个月工资。主张违法解除赔偿金、工资和未休年休假工资。"
    }
  ],
  [
    "民间借贷-周砚秋",
    {
      amountInDisputeCents: 300_000_00,
      caseNumber: "（{-130}）云0106民初2217号",
      summary: "借条三十万元，分两笔转账。对方称第二笔十万元是货款，争议在于有没有买卖关系的证据。"
    }
  ],
  [
    "买卖合同-澄屿云仓",
    {
      amountInDisputeCents: 640_000_00,
      caseNumber: "（{-78}）云01民终905号",
      summary: "货架承重不合格。一审以逾期未提异议为由驳回，上诉主张隐蔽瑕疵不适用约定的验收期。"
    }
  ],
  [
    "交通事故-许青棠",
    {
      amountInDisputeCents: 195_092_50,
      caseNumber: "（{-94}）云0106民初3054号",
      summary: "对方负主要责任，伤残等级十级。保险公司对误工期和护理费有异议。"
    }
  ],
  [
    "建设工程-恒杉建设",
    {
      amountInDisputeCents: 5_810_000_00,
      caseNumber: "（{-260}）云0106民初77号",
      summary: "工程已经交付，结算价有争议，正在做造价鉴定。"
    }
  ]
])

/** In a large practice, copies such as "民间借贷-周砚秋-2" have the facts of their original. */
export const factsOf = (key: string): CaseFacts =>
  FACTS.get(key) ?? FACTS.get(key.replace(/-\d+$/, "")) ?? NOTHING

const contact = (id: string, roleLabel: string, name: string, phone: string): Contact => ({
  id,
  role: "court",
  roleLabel,
  name,
  phone,
  note: null
})

const CONTACTS: ReadonlyMap<string, ReadonlyArray<Contact>> = new Map([
  [
    "云澜市青梧区人民法院",
    [
      contact("judge", "承办法官", "江照临", "0571-87396114转8801"),
      contact("clerk", "书记员", "俞晚晴", "0571-8739 6120")
    ]
  ],
  ["云澜市中级人民法院", [contact("judge", "承办法官", "闻秋白", "0571-85550199")]],
  ["云澜市青梧区劳动人事争议仲裁委员会", [contact("arbitrator", "仲裁员", "柏念之", "0571-87390055")]]
])

export const contactsAt = (court: string): ReadonlyArray<Contact> => CONTACTS.get(court) ?? []
