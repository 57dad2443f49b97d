import { expect, it } from "vitest"
import { drawingForPhone } from "./drawingForPhone"
import { type RichSvgElement, type RichSvgNode, sanitizeRichSvg } from "./sanitizeRichSvg"

const markupOf = (node: RichSvgNode): string => {
  if (typeof node === "string") return node
  const props = Object.entries(node.props).map(([name, value]) => ` ${name}="${value}"`)
  return `<${node.name}${props.join("")}>${node.children.map(markupOf).join("")}</${node.name}>`
}

const onPhone = (markup: string) => {
  const drawing = sanitizeRichSvg(`<svg viewBox="0 0 9 9">${markup}</svg>`)
  return (drawingForPhone(drawing!.root) as RichSvgElement).children.map(markupOf).join("")
}

it.each([
  ["flags with blanks before their commas", "m1 2 3 4A5 5 0 1 , 010 10Z", "m1 2l3 4A5 5 360 1 0 10 10Z"],
  ["an arc that is turned", "M0 0a5 4 30 0 0 1-1", "M0 0a5 4 30 0 0 1 -1"],
  ["what lies beyond all numbers", "M1e39-1e999", "M1000000000 -1000000000"]
])("writes a path plainly: %s", (_, written, plain) => {
  expect(onPhone(`<path d="${written}"/>`)).toBe(`<path d="${plain}"></path>`)
})

it("has an arrowhead of its own for the start of lines, where one turns round there", () => {
  const arrow = '<marker id="a" refX="8" orient="auto-start-reverse"><path d="M0 0"/></marker>'
  expect(onPhone(`${arrow}<line marker-start="url(#a)" marker-end="url(#a)"/>`)).toBe(
    '<marker id="a" refX="8" orient="auto"><path d="M0 0"></path></marker>' +
      '<marker id="a-start" refX="8" orient="auto"><g transform="rotate(180 8 0)"><path d="M0 0"></path></g></marker>' +
      '<line markerEnd="url(#a)" markerStart="url(#a-start)"></line>'
  )
})

it("gives a group's arrowheads to its lines, and none to what arrowheads consist of", () => {
  const arrow = '<marker id="a"><path d="M0 0" marker-end="url(#a)"/></marker>'
  expect(onPhone(`<g marker-end="url(#a)">${arrow}<text>甲</text><line/></g>`)).toBe(
    '<g><marker id="a"><path d="M0 0"></path></marker><text>甲</text><line markerEnd="url(#a)"></line></g>'
  )
})
