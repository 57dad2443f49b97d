// Markdown decides by the spaces around "*", "_" and "~" whether they format a text. Chinese is written without spaces, and in a
// lawyer's texts these signs often mean themselves: "3*5", "3~5天", "138****5678", "张**", "电话：____".

/** One or more of the same sign in a row, such as "**". */
interface Signs {
  readonly sign: string
  readonly length: number
  readonly start: number
  /** The characters next to the signs. Empty at the ends of a line. */
  readonly before: string
  readonly after: string
}

const isAmong = (characters: string, character: string) => character !== "" && characters.includes(character)

/** Banks and the police have private characters for rare names. */
const isLetter = (character: string) => /[\p{L}\p{N}\p{Co}]/u.test(character)

/** Whether a part of a sum can end with this character. */
const endsPart = (character: string) => isLetter(character) || isAmong(")）%‰㎡", character)

/** Formatted text never begins with these. */
const ENDING_MARKS = "、，。；：！？）》”’」』】],.;:)"
const OPENING_MARKS = "（《“‘「『【"

/** Formatted text never ends with these. But "**一、**" is a heading. */
export const GOES_ON = /(?<![一二三四五六七八九十甲乙丙丁戊己庚辛A-Z\d])、$|[（《“‘「『【]$/

/** "100000*12%*3", "张*（男）" */
const isWithinWords = ({ after, before, length }: Signs) =>
  length === 1 && endsPart(before) && (isLetter(after) || isAmong("(（", after))

/** "30天*¥50", "9000*[20-(65-60)]*10%". But in "共*¥50*，", the stars format what is between them. */
const IN_SUM =
  /^[\p{L}\p{N})）%‰㎡\]】”]\*(?:[(（]?\d|[\p{L}\p{Sc}[])(?![^*，。；：]*\*(?:[\s、，。；：）)]|$))/u

/** "甲方：____，电话：__，共（__）页" */
const isBlankToFill = ({ after, before, length }: Signs) =>
  length > 2 || isAmong("：，、；:", before) || (isAmong("（(", before) && isAmong("）)", after))

/** "2025年 ** 月 ** 日". But in "本金 ** 3万元** 整", the next stars end what the first ones begin. */
const isAmidBlanks = ({ after, before }: Signs, partner: Signs | undefined) =>
  /^\s$/.test(before) &&
  /^\s$/.test(after) &&
  (partner === undefined || partner.before.trim() === "" || partner.after.trim() !== "")

/** "138****5678", "沪***号", "沪**民初", "民初**号", "20**年**月**日" */
const HIDDEN =
  /(?:\d\*+\d|[\p{L}\d)）]\*{3,}[\p{L}\d]|[初终执再申特破恢保监辖赔字第]\*+[号条款项页]|[京津沪渝冀晋辽吉黑苏浙皖闽赣鲁豫鄂湘粤桂琼川贵云藏陕甘青宁新蒙]\*+[民刑行执知商破]|(?<!\d)(?:19|20)\*+年|[年月]\*+[月日])$/u

/** "浦东新区**路**弄**号" */
const BEFORE_PART_OF_ADDRESS =
  /^(?:[省市县区镇乡村组路街巷弄号栋幢楼层室]|街道|大道|大街|小区|单元|大厦|公寓)(?:[*\d\s，。、；：,;)）]|$)/

/** Common surnames, except those with which many other words end. */
const SURNAME = /(?:[王李刘陈杨赵吴徐孙胡朱郭罗郑梁宋韩冯曹彭萧蔡潘袁蒋魏薛阎]|(?<!主)张)$/

/** Stars that hide given names, as in "张**与李**借款纠纷". They only count as such if another name's stars are next to them. */
const starsOfNames = (stars: ReadonlyArray<Signs>, isBehindSurname: (signs: Signs) => boolean) => {
  const pairs = stars.filter(({ length }) => length === 2)
  const isName = pairs.map(isBehindSurname)
  return pairs.filter((_, index) => isName[index] && (isName[index - 1] || isName[index + 1]))
}

/** For each group of stars its partner, which is the next group of the same length, and how many of that length follow. */
const starsBehind = (stars: ReadonlyArray<Signs>, names: ReadonlySet<Signs>) => {
  const behind = new Map<Signs, { readonly partner?: Signs; readonly count: number }>()
  const next = new Map<number, { readonly partner: Signs; readonly count: number }>()
  for (const star of stars.toReversed()) {
    const known = next.get(star.length) ?? { count: 0 }
    behind.set(star, known)
    if (!names.has(star)) next.set(star.length, { partner: star, count: known.count + 1 })
  }
  return behind
}

/** Finds the stars of a line that mean themselves, by pairing the others from left to right. */
const plainStars = (line: string, stars: ReadonlyArray<Signs>): ReadonlySet<Signs> => {
  const isBehindSurname = ({ start }: Signs) => SURNAME.test(line.slice(Math.max(0, start - 2), start))
  const plain = new Set(starsOfNames(stars, isBehindSurname))
  const behind = starsBehind(stars, plain)
  const closing = new Set<Signs>()
  for (const star of stars) {
    if (plain.has(star) || closing.has(star)) continue
    const { after, before, length, start } = star
    const { count, partner } = behind.get(star)!
    // "签名：**  **，日期：**  **"
    if (partner && count % 2 === 1 && line.slice(start + length, partner.start).trim() === "")
      plain.add(star).add(partner)
    else if (
      isWithinWords(star) ||
      IN_SUM.test(line.slice(Math.max(0, start - 1))) ||
      isAmidBlanks(star, partner) ||
      HIDDEN.test(line.slice(Math.max(0, start - 3), start + length) + after) ||
      (length > 1 && BEFORE_PART_OF_ADDRESS.test(line.slice(start + length, start + length + 3))) ||
      isAmong(ENDING_MARKS, after) ||
      (length === 1 && endsPart(before) && isAmong(OPENING_MARKS, after)) ||
      // "被告人王**犯盗窃罪，**数额巨大**": the stars behind 王 hide a name, because all others have a partner.
      (length === 2 && count % 2 === 0 && isBehindSurname(star))
    )
      plain.add(star)
    else if (partner !== undefined && after.trim() !== "") {
      const isWithin = length === 1 && isLetter(partner.before) && isLetter(partner.after)
      // "户名：*建国、*小明"
      if (isWithin || GOES_ON.test(line.slice(start, partner.start))) plain.add(star)
      else closing.add(partner)
    }
  }
  return plain
}

const withoutSignsInLine = (line: string): string => {
  const all = Array.from(line.matchAll(/\*+|_+|~+/g), ({ 0: { length }, index: start }) => ({
    sign: line.charAt(start),
    length,
    start,
    // Rare characters, such as "𬱖", take two places.
    before: Array.from(line.slice(Math.max(0, start - 2), start)).at(-1) ?? "",
    after: Array.from(line.slice(start + length, start + length + 2))[0] ?? ""
  }))
  const stars = all.filter(({ sign }) => sign === "*")
  const plain = plainStars(line, stars)
  let masked = ""
  for (const signs of all) {
    // One "~" means "to", as in "3~5天". Two strike out a text.
    const isPlain =
      signs.sign === "*" ? plain.has(signs) : signs.sign === "_" ? isBlankToFill(signs) : signs.length === 1
    if (isPlain) masked += line.slice(masked.length, signs.start) + "a".repeat(signs.length)
  }
  return masked + line.slice(masked.length)
}

/** No formatted text has more signs. To find the pairs among so many would hold up a phone for seconds. */
const MOST_SIGNS = 4000

/** Replaces each sign that means itself by a letter, so that Markdown's own signs are left, all at their old places. */
export const withoutSignsInText = (text: string): string => {
  const count = text.match(/\*+|_+|~+/g)?.length ?? 0
  if (count > MOST_SIGNS) return text.replace(/[*_~]/g, "a")
  return count === 0 ? text : text.split("\n").map(withoutSignsInLine).join("\n")
}
