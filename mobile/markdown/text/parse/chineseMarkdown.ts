import { Lexer, Marked, type Token, Tokenizer, type Tokens } from "marked"
import { formulaAt } from "../../../theme/text/formulas"
import { isAside } from "../../../theme/text/linkNames"
import { withoutSignsInText } from "../../../theme/text/signsInText"
import { isSum } from "../../../theme/text/sums"
import { resolveMarkdownLinkPresentation } from "../../links/linkPresentation"
import { insetList } from "./insetList"
import { beginsItem, DAY, listEnd } from "./listEnd"
import { lastTagOf, TAGS_ALONE } from "./markup"
import { tableCells } from "./tableCells"

// The standard tells by the spaces around a sign such as "*" whether it is markup. Chinese has no spaces, and lawyers' texts
// are full of sums ("3*5"), ranges ("3~5天") and partly hidden numbers ("6222****1234").

/** "**结论：**本案", "**原告：****张三**": the same signs before and after a text always belong together. */
const BOLD = /^\*\*(?!\*)([^*\n]+)\*\*(?!\*(?!\*[^*\s]))/
/** "*以上分析**仅供参考**，不作依据。*" */
const ITALIC = /^\*(?![\s*])((?:[^*\n]*\*\*[^*\n]+\*\*)*[^*\n]*)(?<!\s)\*(?!\*)/
const DELETED = /^~~(?!~)([^~\n]+)~~(?!~)/

const pairAt = (pair: RegExp, text: string, signs: string) => {
  const found = pair.exec(signs)
  if (found === null) return undefined
  const raw = text.slice(0, found[0].length)
  const length = (raw.length - found[1]!.length) / 2
  return { raw, text: raw.slice(length, -length) }
}

/**
 * An address that nobody marked as a link ends before the first Chinese letter or mark, and before a link or a picture. Agents
 * also write "a.cn/x\_y", or another sign like that. Without its end, the address would lead to another page.
 */
const BARE_ADDRESS =
  /^(?:https?:\/\/|www\.)(?:(?!!?\[[^[\]\n]{0,200}\]\()[\w\-.~:/?#@!$&'()*+,;=%[\]]|\\[_~&#=+.-])+/i
const CLOSING_MARKS = /[?!.,:;*_~'"([\\]+$/

const bareAddress = (text: string): string | undefined => {
  const address = BARE_ADDRESS.exec(text)?.[0].replace(CLOSING_MARKS, "")
  return address?.endsWith(")") && !address.includes("(") ? address.slice(0, -1) : address
}

/** The longest name before an "@". In a long word, the parser would look for the "@" again from each letter on. */
const LONGEST_MAILBOX = 64
/** Agents also write "zhang\_san@a.cn". Without its beginning, the address would be somebody else's. */
const MAILBOX = `(?:[\\w.+-]|\\\\[_.+-]){1,${LONGEST_MAILBOX}}@`
const MAIL_ADDRESS = new RegExp(`^(?:(?:mailto|xmpp):)?${MAILBOX}`, "i")

/**
 * A link to a file. Agents write its name as it is: with spaces, and on Windows with "\", which the parser would take for an
 * escape.
 */
const FILE_LINK =
  /^(!?\[(?:[^[\]\\\n]|\\.|\[[^[\]\n]{0,100}\]){0,200}\]\()<?((?:[^()<>"\n]|\([^()\n]{0,100}\)){1,300})>?\)/
const WINDOWS_PATH = /^(?:[a-z]:|\\)\\(?!\\)/i
const SERVER_PATH = /^\\\\(?=[\w.-]+\\[^\\])/

/**
 * "[^1]: 《民法典》第六百六十七条", "[注]: 仅供参考", "[Date]: TBD": the standard takes the first word behind such a mark for
 * an address that nobody needs to see.
 */
const NOTE =
  /^ {0,3}\[(?:\^[^[\]\n]+\]:|[^[\]\n]+\]:[ \t]*(?=[^\s</#.~a-z\\]|[a-z][^\s/\\:]*\p{Script=Han}|[a-z]+[ \t]*(?:\n|$)))[^\n]*/iu

/** The text up to the next sign that could be markup, but at most some 1000 letters of it. */
const PLAIN_TEXT = /^(?:`+|~+|[^`~])[^\\<![`*~_$]{0,1000}/

/** Addresses, a sign that is written as its number, and blanks that break a line. */
const NOT_PLAIN = ["@", "://", "www.", "&#", "  \n"]

/** "官网（www.court.gov.cn）": the parser looks for such an address only behind a space, and not for "zhang\_san@a.cn". */
const ADDRESS_BEHIND_TEXT = new RegExp(`(?<=[^!-~\\s]|[:,;])www\\.[a-z\\d]|(?<![\\w.+\\\\-])${MAILBOX}`, "i")

/** A line on which 32 lists or quotes begin inside one another. The parser would read each once for every one around it. */
const TOO_DEEP = /^(?:[ \t]{0,4}(?:>|(?:[-*+]|\d{1,9}[.)])(?=[ \t]))){32}/

/**
 * ">30天" and ">=60%" mean "more than", and are no quotes. They only belong to one if the line that begins it has no space
 * behind ">".
 */
const QUOTE = /^(?: {0,3}>(?![\s\d=¥￥$])[^\n]*(?:\n {0,3}>[^\n]*)*|(?: {0,3}>(?![\d=¥￥$])[^\n]*(?:\n|$))+)/
const QUOTE_SIGN = /^ {0,3}>[ \t]?/gm

/** "<del>20%</del>". Without its line through it, text that no longer holds would read as if it did. */
const STRUCK = /^<(del|s|strike)>((?:(?!<\/?\1>|\n[ \t]*\n)[^]){1,2000})<\/\1>/i

const SET_IN = /^(?:(?: {4}| {0,3}\t)[ \t]*\S[^\n]*(?:\n|$))*/

/** Paragraphs and subclauses of contracts are indented by four spaces, which would make them code by the standard. */
const SET_IN_TEXT = /\p{Script=Han}|^\s+(?:\([\da-z]+\)|\d+(?:\.\d+)+)\s|[a-z]+ [a-z]+ [a-z]+/iu

/** A heading has one line. The parser would look through all lines of an item for one to underline, at each of them. */
const UNDERLINED = /^[^\n]+\n {0,3}(?:=+|-+)[ \t]*(?:\n|$)/

/** A line that ends like this is no heading: the "---" below it divides the text. */
const IS_TEXT = /[。，、；：！？.,;:!?][ \t]*$/

/** Nor is a sum or a Chinese line above "---" a heading: it ends a part of the text. */
const ENDS_PART = /\p{Script=Han}|^[^a-z]*$/iu

/** The head of a table whose rows begin with "|", and the line below it, which sets the columns. */
const HEAD_OF_TABLE = /^ *\|[^\n]*\n[ \t|:]*-[ \t|:-]*\n/

/** The first line without "|" behind such a head. */
const BEHIND_TABLE = /\n(?![^\n]*\|)(?=[^\n]*\S)/

/**
 * Where a sign has no simple partner, the parser looks at each sign behind it. Beyond this many in one text, that takes
 * seconds.
 */
const MOST_LOOKED_AT = 50_000

const lookedAt = new WeakMap<Lexer, number>()

/** False once a text has used up that number: its last signs are then plain text. */
const mayLookThrough = (lexer: Lexer, signs: string): boolean => {
  const before = lookedAt.get(lexer) ?? 0
  if (before > MOST_LOOKED_AT) return false
  lookedAt.set(lexer, before + signs.match(/\*+|_+|~+/g)!.length)
  return true
}

const marked = new Marked({
  hooks: { emStrongMask: withoutSignsInText },
  extensions: [
    {
      name: "note",
      level: "block",
      tokenizer(text) {
        const [note] = NOTE.exec(text) ?? []
        if (note === undefined) return undefined
        return { type: "paragraph", raw: note, text: note, tokens: this.lexer.inline(note) }
      }
    },
    {
      name: "struck",
      level: "inline",
      tokenizer(text) {
        const [raw, , words] = STRUCK.exec(text) ?? []
        if (raw === undefined || words === undefined) return undefined
        return { type: "del", raw, text: words, tokens: this.lexer.inlineTokens(words) }
      }
    },
    {
      name: "formula",
      level: "inline",
      tokenizer(text) {
        const formula = formulaAt(text)
        return formula && { type: "formula", raw: formula.raw, text: formula.words }
      }
    }
  ],
  // `masked` ends like `text`, with letters in place of all signs that can't be markup. A rule returns undefined if the text
  // is plain, and false to leave the decision to the parser's own rule.
  tokenizer: {
    // The parser's own rule fills up each row to the length of the first: a page of short ones below a long one would be a
    // million cells. Here a row that is too short has one empty cell for all that it lacks.
    table(text) {
      const end = (HEAD_OF_TABLE.exec(text)?.[0].length ?? 0) - 1
      const behind = end < 0 ? -1 : text.slice(end).search(BEHIND_TABLE)
      const [raw, first, marks, below = ""] =
        this.rules.block.table.exec(behind < 0 ? text : text.slice(0, end + behind + 1)) ?? []
      if (raw === undefined) return undefined
      const table = Tokenizer.prototype.table.call(this, `${first}\n${marks}`)
      if (table === undefined) return undefined
      const { lacksFirstName, rows } = tableCells(below, table.header.length)
      const unnamed = { text: "", tokens: [], header: true, align: null }
      const header = lacksFirstName ? [unnamed, ...table.header] : table.header
      const cellOf = (cell: string, column: number): Tokens.TableCell => ({
        text: cell,
        tokens: this.lexer.inline(cell),
        header: false,
        align: header[column]!.align
      })
      return {
        ...table,
        raw: raw.replace(/\n+$/, ""),
        header,
        rows: rows.map((cells) => cells.map(cellOf)),
        lacksFirstName
      }
    },
    list(text) {
      if (!beginsItem(text)) return insetList(text, (lines) => this.list(lines))
      const { lastToken } = this.lexer.state
      const isBelowText = lastToken?.type === "paragraph" || lastToken?.type === "text"
      if (TOO_DEEP.test(text) || DAY.test(text) || isSum(text, isBelowText ? lastToken.raw : ""))
        return undefined
      return Tokenizer.prototype.list.call(this, text.slice(0, listEnd(text)))
    },
    code(text) {
      return SET_IN_TEXT.test(SET_IN.exec(text)![0]) ? undefined : false
    },
    // After a line of tags, the next line is markdown again.
    html(text) {
      if (STRUCK.test(text)) return undefined
      const [tags] = TAGS_ALONE.exec(text) ?? []
      if (tags !== undefined) return { type: "html", block: true, raw: tags, pre: false, text: tags }
      const html = Tokenizer.prototype.html.call(this, text)
      const end = html === undefined ? -1 : html.raw.indexOf("\n", lastTagOf(html.raw))
      if (html === undefined || end < 0) return html
      const raw = html.raw.slice(0, end + 1)
      return { ...html, raw, text: raw }
    },
    // By the standard, a line below a quote belongs to it even without ">". Here it is what somebody says about the provision,
    // or the letter, that is quoted above it.
    blockquote(text) {
      const [found] = TOO_DEEP.test(text) ? [] : (QUOTE.exec(text) ?? [])
      if (found === undefined) return undefined
      const raw = found.replace(/\n+$/, "")
      const inside = raw.replace(QUOTE_SIGN, "")
      const { inBlockquote, top } = this.lexer.state
      Object.assign(this.lexer.state, { top: true, inBlockquote: true })
      const tokens = this.lexer.blockTokens(inside, [], true)
      Object.assign(this.lexer.state, { top, inBlockquote })
      return { type: "blockquote", raw, tokens, text: inside }
    },
    lheading(text) {
      if (!UNDERLINED.test(text)) return undefined
      const heading = Tokenizer.prototype.lheading.call(this, text)
      if (heading === undefined) return undefined
      if (!IS_TEXT.test(heading.text) && !(heading.depth === 2 && ENDS_PART.test(heading.text)))
        return heading
      // The parser adds the next line to the words that were read last.
      this.lexer.inlineQueue.pop()
      return undefined
    },
    // "________" below "签名：" is a blank to be filled in. A line that divides a text is shorter.
    hr(text) {
      return /^ {0,3}_{4}/.test(text) ? undefined : false
    },
    emStrong(text, masked, previous = "") {
      if (text[0] !== "*" && text[0] !== "_") return undefined
      const signs = masked.slice(-text.length)
      if (signs[0] !== text[0]) return undefined
      const bold = previous === "*" ? undefined : pairAt(BOLD, text, signs)
      if (bold) return { type: "strong", ...bold, tokens: this.lexer.inlineTokens(bold.text) }
      const italic = pairAt(ITALIC, text, signs)
      if (italic) return { type: "em", ...italic, tokens: this.lexer.inlineTokens(italic.text) }
      return mayLookThrough(this.lexer, signs) ? false : undefined
    },
    del(text, masked, previous = "") {
      if (text[0] !== "~") return undefined
      const signs = masked.slice(-text.length)
      if (signs[0] !== text[0]) return undefined
      const deleted = previous === "~" ? undefined : pairAt(DELETED, text, signs)
      if (deleted) return { type: "del", ...deleted, tokens: this.lexer.inlineTokens(deleted.text) }
      return mayLookThrough(this.lexer, signs) ? false : undefined
    },
    // A backslash means itself before another one, but "\\\\nas\\案件" is how the name of a server begins.
    escape(text) {
      return SERVER_PATH.test(text) ? { type: "escape", raw: "\\\\", text: "\\\\" } : false
    },
    // Whatever else begins with "<?" or "<!" is no markup to us, and the parser would look for the end of each.
    tag(text) {
      return /^<(?:\?|!(?!--))/.test(text) ? undefined : false
    },
    link(text) {
      const linkIn = (written: string) => Tokenizer.prototype.link.call(this, written)
      const [raw, before = "", address = ""] = FILE_LINK.exec(text) ?? []
      if (isAside(address)) return undefined
      const isWindows = WINDOWS_PATH.test(address)
      const link = isWindows ? undefined : linkIn(text)
      if (link !== undefined || raw === undefined) return link
      if (resolveMarkdownLinkPresentation(address).kind === "link") return undefined
      const named = linkIn(`${before}<${isWindows ? address.replaceAll("\\", "\\\\") : address}>)`)
      return named && { ...named, raw }
    },
    // The parser's own rule asks at each letter whether an address begins there, which a phone takes its time for.
    inlineText(text) {
      const [raw = ""] = PLAIN_TEXT.exec(text) ?? []
      const near = text.slice(0, raw.length + LONGEST_MAILBOX)
      if (NOT_PLAIN.some((sign) => near.includes(sign))) {
        // The parser's own rule knows no formulas, and would read past the beginning of one.
        const formula = text[raw.length] === "$" ? raw.length : undefined
        const address = near.search(ADDRESS_BEHIND_TEXT)
        const end = address > 0 && address < (formula ?? near.length) ? address : formula
        return Tokenizer.prototype.inlineText.call(this, text.slice(0, end))
      }
      return { type: "text", raw, text: raw, escaped: this.lexer.state.inRawBlock }
    },
    url(text) {
      const raw = bareAddress(text)
      if (!raw) return MAIL_ADDRESS.test(text) ? false : undefined
      const address = raw.replaceAll("\\", "")
      return {
        type: "link",
        raw,
        text: address,
        href: /^www/i.test(address) ? `http://${address}` : address,
        autolink: true,
        tokens: [{ type: "text", raw: address, text: address }]
      }
    }
  }
})

/** More marks inside one another than anybody writes. The parser reads each of them again for every one around it. */
const DEEPEST_MARKS = 6

const NOTHING = /(?!)/g

class ChineseLexer extends Lexer {
  #depth = 0

  /** Most texts define no links, as "[1]: https://a.cn" does. Then the parser need not look for places that use one. */
  #leaveOutDefinedLinks() {
    const { rules } = this.tokenizer
    if (rules.inline.reflinkSearch === NOTHING || Object.keys(this.tokens.links).length > 0) return
    rules.inline = { ...rules.inline, reflinkSearch: NOTHING }
  }

  override inlineTokens(text: string, tokens: Array<Token> = []): Array<Token> {
    this.#leaveOutDefinedLinks()
    if (this.#depth === DEEPEST_MARKS) return [{ type: "text", raw: text, text }]
    this.#depth++
    try {
      return super.inlineTokens(text, tokens)
    } finally {
      this.#depth--
    }
  }
}

export const lexMarkdown = (text: string) => new ChineseLexer(marked.defaults).lex(text)
