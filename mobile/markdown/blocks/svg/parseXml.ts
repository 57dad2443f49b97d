export interface XmlElement {
  readonly name: string
  readonly attributes: ReadonlyMap<string, string>
  readonly children: Array<XmlElement | string>
}

export class XmlSyntaxError extends Error {
  override readonly name = "XmlSyntaxError"
}

const ENTITIES: Readonly<Record<string, string>> = { amp: "&", lt: "<", gt: ">", quot: '"', apos: "'" }

const isXmlCharacter = (code: number) =>
  [0x9, 0xa, 0xd].includes(code) ||
  (code >= 0x20 && code <= 0xd7ff) ||
  (code >= 0xe000 && code <= 0xfffd) ||
  (code >= 0x1_0000 && code <= 0x10_ffff)

/** Replaces entities such as "&lt;". An ampersand that begins no entity means itself. */
const decodeEntities = (text: string): string =>
  text.replace(/&(?:#x([\da-f]+)|#(\d+)|([a-z][a-z\d]*));/gi, (entity, hexadecimal, decimal, name) => {
    if (name !== undefined) {
      if (Object.hasOwn(ENTITIES, name)) return ENTITIES[name]!
      throw new XmlSyntaxError(`未定义的实体 ${entity}`)
    }
    const code = hexadecimal === undefined ? Number(decimal) : Number.parseInt(hexadecimal, 16)
    if (isXmlCharacter(code)) return String.fromCodePoint(code)
    throw new XmlSyntaxError("非法字符引用")
  })

const SPACE = "[ \\t\\n\\r]"
const NAME = "[A-Za-z_:\\u0080-\\uffff][\\w:.\\-\\u0080-\\uffff]*"
const VALUE = `"[^"<]*"|'[^'<]*'`
const attribute = (name: string, value: string) => `${SPACE}+${name}${SPACE}*=${SPACE}*${value}`

const ATTRIBUTES = new RegExp(attribute(`(${NAME})`, `(${VALUE})`), "g")

/** All that a drawing may consist of. If none of these matches at some place, the whole drawing is refused. */
const TOKEN = new RegExp(
  [
    "(?<text>[^<]+)",
    "<!--.*?-->",
    "<\\?.*?\\?>",
    "<!\\[CDATA\\[(?<verbatim>.*?)\\]\\]>",
    "(?<declaration><![A-Za-z](?:[^[\\]>]|\\[[^\\]]*\\])*>)",
    `</(?<closed>${NAME})${SPACE}*>`,
    `<(?<opened>${NAME})(?<attributes>(?:${attribute(NAME, `(?:${VALUE})`)})*)${SPACE}*(?<empty>/?)>`
  ].join("|"),
  "sy"
)

const readAttributes = (source: string): ReadonlyMap<string, string> => {
  const attributes = new Map<string, string>()
  for (const [, name, value] of source.matchAll(ATTRIBUTES)) {
    if (attributes.has(name!)) throw new XmlSyntaxError("属性重复")
    attributes.set(name!, decodeEntities(value!.slice(1, -1)))
  }
  return attributes
}

/** Refuses broken markup, which a browser would repair: a drawing has to be the same on phones and in browsers. */
export const parseXml = (source: string): XmlElement => {
  let root: XmlElement | null = null
  const open: Array<XmlElement> = []
  TOKEN.lastIndex = 0
  while (TOKEN.lastIndex < source.length) {
    const found = TOKEN.exec(source)?.groups
    if (found === undefined) throw new XmlSyntaxError("标签有误")
    const parent = open.at(-1)
    if (found.text !== undefined || found.verbatim !== undefined) {
      const text = found.verbatim ?? decodeEntities(found.text!)
      if (parent !== undefined) parent.children.push(text)
      else if (found.verbatim !== undefined || text.trim() !== "")
        throw new XmlSyntaxError("根元素之外有文字")
    } else if (found.declaration !== undefined) {
      if (root !== null) throw new XmlSyntaxError("DOCTYPE 位置非法")
    } else if (found.closed !== undefined) {
      if (open.pop()?.name !== found.closed) throw new XmlSyntaxError("标签不配对")
    } else if (found.opened !== undefined) {
      const element = { name: found.opened, attributes: readAttributes(found.attributes!), children: [] }
      if (parent !== undefined) parent.children.push(element)
      else if (root === null) root = element
      else throw new XmlSyntaxError("存在多个根元素")
      if (found.empty === "") open.push(element)
    }
  }
  if (open.length > 0) throw new XmlSyntaxError("元素未闭合")
  if (root === null) throw new XmlSyntaxError("没有根元素")
  return root
}
