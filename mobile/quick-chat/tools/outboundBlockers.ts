import { plainWidth } from "@quarnix/shared/textFinder"

// A model's searches leave the phone for search engines, and must not reveal who a client is. If it is not certain what a number
// is, the search is blocked.

/** Full-width figures, long dashes and blanks of any kind and number are as good as plain ones. */
const plainlyWritten = (text: string): string =>
  plainWidth(text)
    .replace(/[\u00ad\u200b-\u200d\u2060\ufeff]/g, "")
    .replace(/[\u2010-\u2015\u2212]/g, "-")
    .replace(/\s+/g, " ")
    .replace(/ ?- ?/g, "-")

/** What people write between two digits of a long number. */
const GAP = "[ -]?"

/** Each place where a number begins, with the number. Numbers may overlap: every one of them is looked at. */
const numbers = (form: string, before = "(?<!\\d)") => new RegExp(`${before}(?=(${form})(?!\\d))`, "g")

const IDENTITY = numbers(`(?:\\d${GAP}){17}[\\dXx]`)
/** First-generation numbers have 15 digits: place, birthday, order. Part of a longer number is none, nor are two dates. */
const OLD_IDENTITY = numbers(`\\d{6}${GAP}\\d{6}${GAP}\\d{3}`, "(?<!\\d[ -]?)")
const MOBILE = /(?<!\d)(?:\+?86[ -]?)?1[3-9](?:(?:\d[ -]?){8}\d|\d\.\d{4}\.\d{4})(?!\d)/
/** Matches a landline number with its area code, which begins with 0. */
const LANDLINE = /(?<![\d.])\(?0(?:10|2\d|[3-9]\d\d)(?:\) ?|[ -])?[2-9](?:\d{6,7}|\d{2,3}[ -]\d{4})(?!\d)/
/**
 * Passports of China, permits for travelling to and from Hong Kong, Macau and Taiwan, and any number that is called a passport's.
 * "国药准字H20053212" is a medicine, and does not match.
 */
const PASSPORT =
  /(?<![a-z\d字])(?:[eg]\d{8}|[dehgps][a-z]\d{7}|[chmlt]\d{8}(?:\d\d)?)(?![a-z\d])|(?:护照|通行证)[^\da-z，。；,;]{0,6}(?=[a-z]*\d)[a-z\d]{6,12}(?![a-z\d])/i
/** "2021 2022 2023 2024" looks like a card, and is none. */
const BANK_CARD =
  /(?<!\d)(?!(?:(?:19|20)\d\d[ -]){3}(?:19|20)\d\d(?!\d))(?:\d{16,19}|\d{6}[ -]\d{10,13}|\d{4}(?:[ -]\d{4}){3}(?:[ -]?\d{1,3})?)(?!\d)/
const EMAIL = /(?<![\w.+-])[\w.+-]+@[\w.-]+\.[a-z]{2,}(?![\w.-])/i

const HAN = "[\\u4e00-\\u9fa5]"
const PROVINCE = "[京津冀晋蒙辽吉黑沪苏浙皖闽赣鲁豫鄂湘粤桂琼川贵云渝藏陕甘青宁新兵]"
const YEAR = `[([{<〈《「〔﹝【〖﹙]\\d{4}${HAN}?[)\\]}>〉》」〕﹞】〗﹚]`
/** Such as "Z12号" of prosecutors, "12-3号" of an insolvency and "12、13号" of cases that are heard together. */
const NUMBER = "第?[A-Z]{0,2}\\d[\\d、,至-]*号"
/** Such as "京0105" and "沪01". In "京 2023 民事诉讼 2024", a year follows 京. */
const COURT = `${PROVINCE}(?!20[0-3]\\d)\\d\\d(?:\\d\\d)?`
/** Such as "最高法民申" and "沪民终", but not the end of "江苏民申". */
const HIGH_COURT = `(?:最高法${HAN}{0,2}|(?<!(?!年)${HAN})${PROVINCE}高?[民刑行执赔])[初终申再监复核他辖]`
/** Stands before the number of a paper, but also of a medicine, a circular of the police and some interpretations of laws. */
const PAPER = "(?<!公通|[他释准])字"
const CASE_NUMBER = new RegExp(
  [
    // Courts in Shanghai wrote "浦民一(民)初字第12号".
    `${YEAR}(?:${HAN}|\\(${HAN}{1,3}\\)){1,8}\\d{0,6}${HAN}{0,3}${NUMBER}`,
    `${HAN}${YEAR}${NUMBER}`,
    // Without brackets, only kinds of papers count: "2023年5号" may also be a typhoon.
    `(?:${PAPER}|[书证诉罚捕])20\\d\\d年?${NUMBER}`,
    `20\\d\\d年?(?:最高法|${PROVINCE})[民刑行执破赔财诉]${HAN}{0,3}${NUMBER}`,
    `(?:[民刑行][初终申再诉]|${PAPER})${NUMBER}`,
    // Nobody needs the last "号" to find "（2021）最高法民终12". With the number of the court, not even the year is needed.
    `(?:${YEAR}${COURT}${HAN}|${COURT}[民刑行执破赔财诉知清委])${HAN}{0,3}\\d`,
    // Those who assess injuries write "沪劳鉴(浦)字2301-0012号" and "京朝人社工伤认(1050T0123456)号".
    `\\)字\\d|\\d{6}\\)号`,
    // The police write "A1101052300002023011234".
    "[AJ]\\d{22}"
  ].join("|")
)

const UNIT = "[%a-z个件份条款项级日天周月年岁万亿元倍次期批起例人名小大]"
/** Such as "6个月", "100 万元" and "第54、88条". In "民终1234 年终奖", 年 is no unit: it is behind a blank, and begins a word. */
const AMOUNT = new RegExp(
  `(?<![\\d.,、至-])(?!20\\d\\d年)\\d+(?:[.,、至-]\\d+)*(?:${UNIT}| (?:个月|万元|${UNIT}(?!${HAN})))`,
  "g"
)
/** The first digit of a number that is no year: "民终 2023 股权转让" names no case. */
const DIGIT = "(?!(?:19|20)\\d\\d(?!\\d))\\d"
/** Finds the numbers of cases and papers that lack their end. In their place may stand an amount, so amounts are removed first. */
const CUT_NUMBER = new RegExp(
  [
    // "公司法（2023）88" is an article.
    `${HAN}(?<![法典])${YEAR}第?[A-Z]{0,2}${DIGIT}`,
    `${YEAR}(?:${HAN}|\\(${HAN}{1,3}\\)){1,8}第\\d`,
    `(?:${PAPER}(?:20\\d\\d年?)?|产权|证明)第${DIGIT}`,
    `(?:${YEAR}(?:最高法|${PROVINCE})${HAN}{1,4}|20\\d\\d年?${HIGH_COURT})\\d|${HIGH_COURT}${DIGIT}\\d`,
    // The court may be named elsewhere in the search: "朝阳法院 民初 12345".
    `[民刑行][初终申再诉]${DIGIT}\\d{3}`
  ].join("|")
)
/**
 * What stands before the year in the numbers of laws, interpretations and circulars, which reveal no client. Whatever is missing here
 * can still be searched for by title. Circulars within a company may pass, too: nobody can look them up.
 */
const PUBLIC = [
  `发改?${HAN}{0,2}字?`,
  "规范?|公告|[法解]释|国务院令|主席令|[部委会府]令|银行令|部联(?:企业)?|高检会|公通字|(?:国办?|[税总部厅府])函|应急|府办?",
  `${PROVINCE}政办?[函秘字]?`,
  "人社(?:[福关综法基就养资函文秘字]|规字)|公积金管委会|财[会税]|建市",
  `(?<!执)法|(?:[高院]法|(?<!${HAN}|\\d)法)${HAN}{0,2}`,
  `(?<!${HAN})(?:[财建教环计]|国市监)${HAN}{1,2}字?`
].join("|")
/** What stands there in the number of a paper in a case, such as "开发区仲字〔2023〕5号". */
const OF_CASE = "(?:(?:[仲诉罚裁决案立捕拘认处议征证]|责改)字?|复字)"
const PUBLIC_NUMBER = new RegExp(
  `(?:${PUBLIC})(?<!${OF_CASE}) ?${YEAR} ?第? ?(?=\\d)|${YEAR} ?${HAN}{1,2}他字第`,
  "g"
)

const isBetween = (digits: string, least: number, most: number) =>
  Number(digits) >= least && Number(digits) <= most

/** Whether the digits 7 to 14 are a birthday, as in every identity number. */
const holdsBirthday = (number: string): boolean => {
  const digits = number.replace(/[ -]/g, "")
  return (
    isBetween(digits.slice(6, 10), 1900, 2100) &&
    isBetween(digits.slice(10, 12), 1, 12) &&
    isBetween(digits.slice(12, 14), 1, 31)
  )
}

const holdsCaseNumber = (text: string): boolean => {
  const others = text.replace(PUBLIC_NUMBER, "，")
  return (
    CASE_NUMBER.test(others.replaceAll(" ", "")) ||
    CUT_NUMBER.test(others.replace(AMOUNT, "，").replaceAll(" ", ""))
  )
}

/** Which kinds of sensitive data a text holds, in the words of the user. */
export const detectQuickOutboundBlockers = (written: string): ReadonlyArray<string> => {
  const text = plainlyWritten(written)
  const identities = [...text.matchAll(IDENTITY)]
    .map(([, number = ""]) => number)
    .filter((number) => holdsBirthday(number))
  // Identity numbers are removed first, because a bank card's number can have the same length.
  const others = identities.reduce((rest, number) => rest.replaceAll(number, "＊"), text)
  const found = {
    身份证号: identities.length > 0 || others.search(OLD_IDENTITY) >= 0,
    护照或通行证号: PASSPORT.test(others),
    手机号: MOBILE.test(others),
    座机号: LANDLINE.test(others),
    银行卡号: BANK_CARD.test(others),
    邮箱: EMAIL.test(text),
    案号: holdsCaseNumber(text)
  }
  return Object.entries(found).flatMap(([kind, isThere]) => (isThere ? [kind] : []))
}

export const outboundBlockMessage = (kinds: ReadonlyArray<string>): string =>
  `检索请求未发出 · 参数含${kinds.join("、")}。请删除敏感信息后再检索。`
