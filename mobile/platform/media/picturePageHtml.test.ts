import { expect, it } from "vitest"
import { picturePageHtml } from "./picturePageHtml"

it("has nothing on it but the picture, whatever somebody has called it", () => {
  const page = picturePageHtml("https://a.cn/p?x=1&y=2", `a"><iframe src="https://b.cn">&.png`)
  expect(page.match(/<(?!meta|style|\/style|!doctype)[^>]*>/g)).toEqual([
    `<img src="https://a.cn/p?x=1&amp;y=2" alt="a&quot;>`
  ])
  expect(page.endsWith(`&lt;iframe src=&quot;https://b.cn&quot;>&amp;.png">`)).toBe(true)
})
