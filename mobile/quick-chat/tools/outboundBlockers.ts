// What a model looks up leaves the phone for search engines. Who a client is must not go along.

/** Between two digits, as people write long numbers. */
const GAP = "[ \\t-]?"

/** Each place where a number begins, with the number. Numbers may overlap: every one of them is looked at. */
const numbers = (form: string, before = "(?<!\\d)") => new RegExp(`${before}(?=(${form})(?!\\d))`, "g")

const IDENTITY = numbers(`(?:\\d${GAP}){17}[\\dXx]`)
/** Of the first generation, by place, birthday and order. A group within a longer number is none, nor are two dates. */
const OLD_IDENTITY = numbers(`\\d{6}${GAP}\\d{6}${GAP}\\d{3}`, "(?<!\\d[ \\t-]?)")
const MOBILE = /(?<!\d)(?:\+?86[ -]?)?1[3-9](?:\d[ \t-]?){8}\d(?!\d)/
/** Four years in a row look like one. */
const BANK_CARD =
  /(?<!\d)(?!(?:(?:19|20)\d\d[ -]){3}(?:19|20)\d\d(?!\d))(?:\d{16,19}|\d{4}(?:[ -]\d{4}){3}(?:[ -]?\d{1,3})?)(?!\d)/
const EMAIL = /(?<![\w.+-])[\w.+-]+@[\w.-]+\.[a-z]{2,}(?![\w.-])/i

const YEAR = "[（(]\\s*\\d{4}\\s*[）)]"
const HAN = "[\\u4e00-\\u9fa5]"
const CASE_NUMBER = new RegExp(
  [
    `${YEAR}\\s*最高法${HAN}{1,4}\\d+\\s*号`,
    `${HAN}{1,10}字?\\s*[（(［[]\\s*\\d{4}\\s*[）)］\\]]\\s*第?\\s*\\d+\\s*号`,
    `${YEAR}\\s*${HAN}{1,8}\\d{0,6}${HAN}{0,3}\\d+\\s*号`
  ].join("|")
)

const isBetween = (digits: string, least: number, most: number) =>
  Number(digits) >= least && Number(digits) <= most

/** Whoever is meant was born on that day. */
const holdsBirthday = (number: string): boolean => {
  const digits = number.replace(/[ \t-]/g, "")
  return (
    isBetween(digits.slice(6, 10), 1900, 2100) &&
    isBetween(digits.slice(10, 12), 1, 12) &&
    isBetween(digits.slice(12, 14), 1, 31)
  )
}

/** Which kinds of sensitive data a text holds, in the words of the user. */
export const detectQuickOutboundBlockers = (text: string): ReadonlyArray<string> => {
  const identities = [...text.matchAll(IDENTITY)]
    .map(([, number = ""]) => number)
    .filter((number) => holdsBirthday(number))
  // An identity number is as long as that of a card.
  const others = identities.reduce((rest, number) => rest.replaceAll(number, "＊"), text)
  const found = {
    身份证号: identities.length > 0 || others.search(OLD_IDENTITY) >= 0,
    手机号: MOBILE.test(others),
    银行卡号: BANK_CARD.test(others),
    邮箱: EMAIL.test(text),
    案号: CASE_NUMBER.test(text)
  }
  return Object.entries(found).flatMap(([kind, isThere]) => (isThere ? [kind] : []))
}

export const outboundBlockMessage = (kinds: ReadonlyArray<string>): string =>
  `检索请求未发出 · 参数含${kinds.join("、")}。请删除敏感信息后再检索。`
