import type { LawRequest, WebSearchRequest } from "@quarnix/contracts/ai/aiService"

const LAWS = [
  {
    title: "中华人民共和国民法典",
    article: "577",
    text: "当事人一方不履行合同义务或者履行合同义务不符合约定的，应当承担继续履行、采取补救措施或者赔偿损失等违约责任。"
  },
  {
    title: "中华人民共和国民法典",
    article: "585",
    text: "约定的违约金过分高于造成的损失的，人民法院或者仲裁机构可以根据当事人的请求予以适当减少。"
  },
  {
    title: "中华人民共和国劳动合同法",
    article: "87",
    text: "用人单位违反本法规定解除或者终止劳动合同的，应当依照本法第四十七条规定的经济补偿标准的二倍向劳动者支付赔偿金。"
  }
] as const

const PAGES = [
  [
    "最高人民法院发布典型案例",
    "https://www.court.gov.cn/fabu/xiangqing/249031.html",
    "共十件，涉及合同解除与违约金调整。"
  ],
  [
    "民间借贷司法解释问答",
    "https://www.court.gov.cn/zixun/1.html",
    "利率上限按合同成立时的市场报价利率计算。"
  ],
  [
    "各地法院裁判观点汇总",
    "https://example.com/law/2",
    "对违约金的调整，多数法院以实际损失的百分之三十为界。"
  ]
] as const

export const searchWeb = ({ count }: WebSearchRequest) => ({
  results: PAGES.slice(0, count).map(([title, url, snippet]) => ({ title, url, snippet }))
})

const articleOf = ({ article, text, title }: (typeof LAWS)[number]) => ({
  Title: [title],
  FullText: [text],
  IssueDepartment: ["全国人民代表大会"],
  IssueDate: "2020.05.28",
  ImplementDate: "2021.01.01",
  EffectivenessDic: ["法律"],
  TimelinessDic: ["现行有效"],
  Url: `[第${article}条](https://flk.npc.gov.cn/detail?article=${article})`
})

export const askLibrary = ({ arguments: input, tool }: LawRequest): unknown => {
  if (tool === "search_article") return { results: LAWS.slice(0, Number(input["limit"])) }
  const law = LAWS.find(
    ({ article, title }) => title === input["title"] && article === String(input["tiao_num"])
  )
  return law === undefined ? { Data: null, Message: "未查询到条文" } : { Data: articleOf(law) }
}
