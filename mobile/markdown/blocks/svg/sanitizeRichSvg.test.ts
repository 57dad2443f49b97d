import { describe, expect, it } from "vitest"
import { RICH_SVG_MAX_ELEMENTS, type RichSvgElement, sanitizeRichSvg, spokenDrawing } from "./sanitizeRichSvg"
import { serializeSvg } from "./serializeSvg"

const drawing = (content: string, attributes = 'viewBox="0 0 640 480"') =>
  `<svg ${attributes}>${content}</svg>`
const drawn = (content: string) =>
  sanitizeRichSvg(drawing(content))?.root.children as ReadonlyArray<RichSvgElement>

it("reads a drawing with all that may stand around it", () => {
  const markup = `<?xml version="1.0"?><!DOCTYPE svg [<!ENTITY a ">">]><!-- 图 -->
    ${drawing('<RECT class=" node  c-blue " x="50%" width = \'12 px\'/>', 'viewBox="0,0 640,480" aria-label="程序" class="c-red"')}`
  expect(sanitizeRichSvg(markup)).toEqual({
    viewBox: [0, 0, 640, 480],
    label: "程序",
    root: {
      name: "g",
      props: {},
      classes: ["c-red"],
      children: [{ name: "rect", props: { x: "50%", width: 12 }, classes: ["node", "c-blue"], children: [] }]
    }
  })
})

describe("draws nothing", () => {
  it.each([
    ["for a viewBox without height", drawing("<rect/>", 'viewBox="0 0 640 0"')],
    ["without a shape", drawing("<g><tspan/></g>")],
    ["for a path that cannot be read", drawing('<path d="L 1 1"/>')],
    ["for tags that do not pair", drawing("<g><rect></g></rect>")],
    ["for what a browser would repair", drawing("<rect width=12/>")],
    ["for an attribute given twice", drawing('<rect x="1" x="2"/>')],
    ["for an entity of its own", drawing("<text>&nbsp;</text>")],
    ["for text behind the end", `${drawing("<rect/>")}后`],
    ["for a second drawing", drawing("<rect/>").repeat(2)]
  ])("%s", (_, markup) => {
    expect(sanitizeRichSvg(markup)).toBeNull()
  })
})

it("takes nothing that could run, load or colour", () => {
  const children = drawn(
    `<script>x</script><style>x</style><image href="https://a.cn/b.png"/><a><rect/></a><svg viewBox="0 0 1 1"><rect/></svg>
    <rect onclick="x" style="fill:red" href="x" fill="red" stroke="CurrentColor" clip-path="url(https://a.cn#b)" marker-start="url(#a) url(//a.cn)" marker-end="url(#箭头)"/>`
  )
  expect(children.map(({ name, props }) => [name, props])).toEqual([
    ["rect", { fill: "transparent", stroke: "currentColor", markerEnd: "url(#箭头)" }]
  ])
})

it("keeps the spaces between the parts of a text, not those of the markup", () => {
  const [text] = drawn("<text>\n  甲 &lt;\n 乙 <tspan> 丙 </tspan> 丁\n</text>")
  expect(text?.children).toEqual(["甲 < 乙 ", expect.objectContaining({ children: ["丙"] }), " 丁"])
  const [name] = drawn("<text><tspan>原告</tspan> 张 <!-- 改 --> 三 <tspan>等</tspan></text>")
  expect(name?.children.filter((child) => typeof child === "string")).toEqual([" 张 三 "])
})

it("sets the lines of a text below one another", () => {
  const [text] = drawn(
    '<text x="90"><tspan>一审判决</tspan><tspan x="90" dy="24">十五日内</tspan><tspan dy="1.2em">上诉</tspan></text>'
  )
  const lines = text!.children as ReadonlyArray<RichSvgElement>
  expect(lines.map(({ props }) => props)).toEqual([{}, { x: 90, dy: 24 }, { dy: "1.2em" }])
})

it("is bounded", () => {
  expect(drawn("<rect/>".repeat(700))).toHaveLength(RICH_SVG_MAX_ELEMENTS - 1)
  expect(sanitizeRichSvg(drawing(`${"<g>".repeat(500)}<rect/>${"</g>".repeat(500)}`))).toBeNull()
  const [text] = drawn(`<text><tspan>${"字".repeat(300)}</tspan><tspan>${"字".repeat(200)}</tspan></text>`)
  expect(text?.children.map((part) => (part as RichSvgElement).children.join("").length)).toEqual([300, 100])
})

it("can be heard", () => {
  const steps = drawing("<g><rect/><text>仲<tspan>裁</tspan></text></g><text> </text><text>一审</text>")
  expect(spokenDrawing(sanitizeRichSvg(steps)!)).toBe("示意图：仲裁，一审")
  expect(spokenDrawing(sanitizeRichSvg(drawing("<rect/>"))!)).toBe("示意图")
})

const rewritten = (markup: string) => serializeSvg(sanitizeRichSvg(markup)!)

it("can be written down again, with nothing but what is drawn", () => {
  const markup = drawing(
    `<script>x</script><RECT class=" node c-blue " fill="red" x="50%"/><text id="&quot;a&quot;">甲 &amp;lt; 乙</text>`,
    'class="c-red" viewBox="0,0 640,480" onload="x"'
  )
  expect(rewritten(markup)).toBe(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 480" class="c-red">' +
      '<rect fill="transparent" x="50%" class="node c-blue"/><text id="&quot;a&quot;">甲 &amp;lt; 乙</text></svg>'
  )
})

it.each([
  [
    "with arrowheads",
    `<defs><marker id="a" viewBox="0 0 9 9" refX="8" refY="5" markerWidth="6" markerHeight="6" orient="auto-start-reverse">
    <path d="M0 0L9 5z"/></marker><clipPath id="c"><rect width="9" height="9"/></clipPath></defs>
    <line x1="1" y1="2" x2="3" y2="4" marker-end="url(#a)" clip-path="url(#c)" stroke-dasharray="4,2"/>`
  ],
  [
    "with parts of texts",
    '<text dominant-baseline="auto" text-anchor="middle" font-size="12px"> <tspan>原告</tspan> 张三 <tspan dominant-baseline="middle">等</tspan></text>'
  ],
  [
    "with a text that was cut",
    `<polygon points="0,0 1,1 2,0" transform="rotate(45)" fill="none"/><text>${"长 ".repeat(300)}</text>`
  ]
])("%s, it is the same drawing when it is read again", (_, content) => {
  const markup = drawing(content, 'viewBox="0 0 640 480" aria-label="程序 &lt;一审&gt;"')
  expect(sanitizeRichSvg(rewritten(markup))).toEqual(sanitizeRichSvg(markup))
})
