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
/** "2021 2022 2023 2024" looks like a card, and is none. Nor is the number of a company, such as "91110108551385082Q". */
const BANK_CARD =
  /(?<!\d)(?!(?:(?:19|20)\d\d[ -]){3}(?:19|20)\d\d(?!\d))(?:\d{16,19}|\d{6}[ -]\d{10,13}|\d{4}(?:[ -]\d{4}){3}(?:[ -]?\d{1,3})?)(?![\dA-WYZ])/
const EMAIL = /(?<![\w.+-])[\w.+-]+@[\w.-]+\.[a-z]{2,}(?![\w.-])/i

// The number of a paper says who wrote it, in which year, and which one of that year it is. "（2023）京0105民初12号" is lawsuit 12
// of 2023 at the court 京0105, and leads to the client. Laws and circulars have such numbers, too: "法释〔2020〕17号".

const HAN = "[\\u4e00-\\u9fa5]"
const PROVINCE = "[京津冀晋蒙内辽吉黑沪苏浙皖闽赣鲁豫鄂湘粤桂琼川贵云渝藏陕甘青宁新兵]"
const YEAR = `[([{<〈《「〔﹝【〖﹙](?:19|20)\\d\\d${HAN}?[)\\]}>〉》」〕﹞】〗﹚]`
/** Such as "第12", "Z12" and "12-3". But no amount, such as "6个月" and "100万元", and no year: "民申 2023 股权转让". */
const NUMBER =
  "第?[A-Z]{0,2}(?!(?:19|20)\\d\\d(?!\\d|号))\\d+(?:[.,、至-]\\d+)*(?!\\d|[.,、至-]\\d|个月|[%万元倍件日天级条])"

/** What a circular is about, such as 税 in "财税〔2018〕164号". Excluded is what happens in a case, such as an arrest (拘) or a fine (罚). */
const TOPIC = `(?:(?![仲诉罚裁决案立捕拘认处议监责受许伤援院])${HAN}){0,2}`
/**
 * What stands before the year of laws and circulars, which reveal no client, but not of lawyers' letters (律师函) and the like. Whatever
 * is missing here can still be searched for by title. Circulars within a company may pass, too: nobody can look them up.
 */
const PUBLIC = [
  `(?:发改?|(?<!执)法|人社|国市监|部联|应急|(?<![检规量冻])[建财教环])${TOPIC}`,
  "(?<![师律告监管])函|规范?|[府政]办?|秘|[公通]告|[院席部委会府行署局]令|检会|[公组]通|公积金(?:管委会)?"
].join("|")

const CASE_NUMBER = new RegExp(
  [
    // "京朝劳人仲字〔2023〕第12号", "沪浦检批捕2023年45号"
    `${HAN}(?<!(?:${PUBLIC})字?)(?:${YEAR}|(?<=[字书证诉罚捕案处裁])20\\d\\d年? ?(?=第|[A-Z]?\\d+号))${NUMBER}`,
    // "（2023）京0105民初12号", "京（2023）朝不动产权第0012号". But "（2013）执他字第14号" answers a question of law.
    `${YEAR}(?!第)(?:${PROVINCE}\\d+)?${HAN}{1,14}(?<!(?:他字|[令告例])第?)[A-Z]?[\\d、-]+号`,
    // Nobody needs the "号" to find "（2023）沪民终12", nor the year if the court is known: "京0105民初12", "朝阳法院 民初 12345".
    `${YEAR}(?:最高法|${PROVINCE}\\d*)${HAN}{1,4}${NUMBER}`,
    `${PROVINCE}(?!20[0-3]\\d)(?:\\d\\d){1,2}[民刑行执破赔财诉知清强委司协]${HAN}{0,3}\\d`,
    `(?:最高法|(?<!${HAN})${PROVINCE})(?:执|破|知?[民刑行执赔][初终申再监撤特辖异复恢核]+)${NUMBER}`,
    `[民刑行][初终申再诉]${NUMBER}(?:(?<=\\d{4})|号)`,
    `(?:(?<![释他])字|产权)(?:第${NUMBER}|\\d+(?:-\\d|号))`,
    // Flats, injuries at work, invoices and files of the police.
    "第0\\d{3}|\\d{6}\\)号|\\d{20}"
  ].join("|")
)
/** What may stand within such a number: blanks, and the branch of a court or office, as in "浦民一（民）初字第 12 号". */
const WITHIN = /(?<!\d) | (?!\d)|\([\u4e00-\u9fa5]{1,3}\)/g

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
    案号: CASE_NUMBER.test(text.replace(WITHIN, ""))
  }
  return Object.entries(found).flatMap(([kind, isThere]) => (isThere ? [kind] : []))
}

export const outboundBlockMessage = (kinds: ReadonlyArray<string>): string =>
  `检索请求未发出 · 参数含${kinds.join("、")}。请删除敏感信息后再检索。`
