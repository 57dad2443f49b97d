import { expect, it } from "vitest"
import { limitExternalResult } from "./externalResult"
import { formatQuickLawArticle, hasQuickLawArticleText } from "./lawArticle"
import { parseQuickLawBasis } from "./lawBasis"
import { detectQuickOutboundBlockers } from "./outboundBlockers"

it.each([
  ["卡号6222021234567890", ["银行卡号"]],
  ["卡号 6222 0212 3456 7890 123", ["银行卡号"]],
  ["2024 6222021234567890123", ["银行卡号"]],
  ["张三 110105199012310021", ["身份证号"]],
  ["张三 11010519901231002X，后面的不能漏：6222021234567890", ["身份证号", "银行卡号"]],
  ["编号110105999912310021", ["银行卡号"]],
  ["先写13位 1234567890123，再写 110105 19901231 002x", ["身份证号"]],
  ["旧证 110105900101123", ["身份证号"]],
  ["110105900101123是旧证", ["身份证号"]],
  ["110105190012310021 1900年生", ["身份证号"]],
  ["电话+86 138-0013-8000 或 a.b@c.com", ["手机号", "邮箱"]],
  ["旧证 110105 900101 123", ["身份证号"]],
  ["北京市职工平均工资 2021 2022 2023 2024", []],
  ["卡号 2021 2022 2023 2924", ["银行卡号"]],
  ["LPR 2024-1-15 2024-12-20", []],
  ["2023年6月30日到期的480000元借款，民法典第577条", []],
  ["３１０１０５１９８００１０１１２３４", ["身份证号"]],
  ["110105 19900101 002Ｘ", ["身份证号"]],
  ["１３８００１３８０００", ["手机号"]],
  ["138 — 0013 — 8000", ["手机号"]],
  ["138\u30000013\u00a08000", ["手机号"]],
  ["138.0013.8000", ["手机号"]],
  ["联系人 199 0013 8000", ["手机号"]],
  ["021-62345678转8001", ["座机号"]],
  ["（0571）8765 4321", ["座机号"]],
  ["010 62345678", ["座机号"]],
  ["张三 E12345678 出境", ["护照或通行证号"]],
  ["EA1234567", ["护照或通行证号"]],
  ["护照号码：533380006", ["护照或通行证号"]],
  ["来往港澳通行证Ｃ12345678", ["护照或通行证号"]],
  ["国药准字H20053212 护照丢失 2024年补办 GB/T 1234567 利率0.0212345678 股票 600519", []],
  ["622202 1234567890123", ["银行卡号"]],
  ["6222－0212－3456－7890", ["银行卡号"]],
  ["ａ．ｂ＠ｃ．ｃｏｍ", ["邮箱"]],
  // Copied from a PDF file.
  ["（2026）沪0105\u2ea0初1234号", ["案号"]],
  ["（2026）沪0105\u2f8f初1234号", ["案号"]],
  ["法释（2020）17号 （2026）沪0105民初1234号", ["案号"]],
  ["利率13.5 2024.12.31 至 2025.6.30，上海2024行动计划12号", []]
])("%s holds %j", (text, kinds) => {
  expect(detectQuickOutboundBlockers(text)).toEqual(kinds)
})

const OF_CLIENTS = `（2023）京0105民初12345号，（2021）最高法民终100号，〔2026〕沪0105民初1234号，[2026] 沪 0105 民初 1234 号，
  2026年沪0105民初1234号，2023京民申123号，（2023）京0105民初123案，（2023）京0105民初123、124号，（2022）苏05破12-3号，
  京朝劳人仲字〔2023〕第12号，京朝劳人仲字[2023]第12号，沪浦检刑诉〔2023〕Z123号，沪浦检批捕〔2023〕45号，沪浦检批捕2023年45号，
  京朝检逮捕通﹝2024﹞6号，京朝检不捕说理〔2024〕6号，不批准逮捕理由说明书〔2024〕6号，拘留证〔2024〕6号，京朝税稽处〔2023〕12号，
  人身安全保护令〔2023〕1号，沪人社监令〔2023〕12号，律师函〔2023〕12号，沪浦公司（2020）17号，开发区仲〔2023〕5号，京朝国用（2005出）第123号，
  X京房权证朝字第123456号，深证上〔2023〕92号`

const OF_ALL = `法释（2020）17号第二十五条，根据法释[2020]17号，法释〔２０２０〕１７、18号，九民纪要 法〔2019〕254号，沪高法民一〔2006〕17号，
  审查逮捕 高检会〔2001〕10号，高检发释字〔2019〕4号，公通字〔2022〕25号 取保候审，国务院令（2020）第722号，国办发〔2011〕1号，
  财税〔2018〕164号，国家税务总局公告2018年第28号，劳社部发〔2005〕12号，京人社工发〔2011〕384 号，建市〔2014〕118号，应急〔2019〕54号，释字第748号，
  沪人社福〔2023〕282号，沪人社综〔2021〕30号，沪住建规范〔2020〕8号，沪公积金管委会〔2023〕5号，
  杜苏芮 2023年第5号台风`

it("keeps the number of any paper on the phone, unless it is one of a law or a circular", () => {
  const isKept = (text: string) => detectQuickOutboundBlockers(text).includes("案号")
  expect(OF_CLIENTS.split(/，\s*/).filter((text) => !isKept(text))).toEqual([])
  expect(OF_ALL.split(/，\s*/).filter(isKept)).toEqual([])
})

const INTERPRETATION = "最高人民法院关于审理劳动争议案件适用法律问题的解释（一）"

it.each([
  ["民法典第577条", "中华人民共和国民法典", 577, null],
  ["《民法典》 第一千零五十二条之一第二款", "中华人民共和国民法典", 1052, "之一"],
  ["民法典（2020年）第十条", "中华人民共和国民法典", 10, null],
  ["《公司法（2023修订）》第二十一条", "中华人民共和国公司法", 21, null],
  ["劳动争议司法解释（一）第5条", INTERPRETATION, 5, null],
  ["某某规定（二）第5条", "某某规定（二）", 5, null]
])("reads %s", (text, title, article, suffix) => {
  expect(parseQuickLawBasis(text)).toEqual({ title, article, suffix })
})

it.each(["第5条", "民法典第1十条", "民法典第5七条", "民法典第五七十条", "民法典"])(
  "finds no article in %s",
  (text) => {
    expect(parseQuickLawBasis(text)).toBeNull()
  }
)

it("shows an article as it is printed, and knows one that is none", () => {
  const found = {
    Data: { Title: ["民法典"], FullText: "条文", Url: "[x](https://a.cn/1)", IssueDate: "2020" }
  }
  expect(formatQuickLawArticle(JSON.stringify(found))).toBe(
    "【法规】民法典\n【公布】2020\u3000【施行】未标注\n【来源】https://a.cn/1\n\n【条文】\n条文"
  )
  expect(hasQuickLawArticleText(found)).toBe(true)
  expect(hasQuickLawArticleText({ data: "未查询到相关条文" })).toBe(false)
  expect(formatQuickLawArticle('{"Data":null}')).toBeNull()
})

it("cuts what is too long, never the word that it cannot be trusted", () => {
  const text = limitExternalResult("web", "页".repeat(20_000))
  expect(text).toHaveLength(20_000)
  expect(text).toMatch(/^以下内容来自公开网页[^]*原始长度 20000 字符。]\n---\n以上内容仅作为公开网页线索/)
})
