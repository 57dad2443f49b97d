import type { Locator } from "playwright-core"
import { expect } from "vitest"
import { journey, startSandbox } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { openTab } from "./kit/places.ts"
import { signInAlone } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"

journey("a screen whose code did not arrive is loaded by trying again", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  await phone.getByRole("tab", { name: "工具" }).click()
  await phone.getByRole("button", { name: /计算器$/ }).waitFor()
  const asked: Array<string> = []
  await phone.route("**/*.js", (route) => {
    asked.push(route.request().url())
    return route.abort()
  })
  await phone.getByRole("button", { name: /计算器$/ }).click()
  await reads(phone, "这个页面没有加载出来")
  // Without a network a phone must not ask without end. What is fetched ahead may ask once more.
  expect(asked.length).toBeLessThanOrEqual(2 * new Set(asked).size)
  await press(phone, "再试一次")
  await reads(phone, "这个页面没有加载出来")
  await phone.unroute("**/*.js")
  await press(phone, "再试一次")
  await reads(phone, "选一个场景")
})

journey(
  "a screen that was never opened waits for the network, and then opens by itself",
  async ({ phone, sandbox }) => {
    // An earlier journey may have opened the screen in this browser, which then still has it.
    const browser = await phone.context().newCDPSession(phone)
    await browser.send("Network.clearBrowserCache")
    await signInAlone(phone, sandbox)
    await phone.context().setOffline(true)
    await phone.getByRole("tab", { name: "工具" }).click()
    await reads(phone, "这个页面第一次打开需要网络，连上后会自动打开。")
    await phone.context().setOffline(false)
    await phone.getByRole("button", { name: /计算器$/ }).waitFor()
  }
)

journey("nothing moves when the app takes the place of its first picture", async ({ phone, sandbox }) => {
  // The first picture and the app are on the page together for a moment, so each place counts once.
  const iconPlaces = async () => {
    const boxes = await phone
      .locator("svg")
      .evaluateAll((icons) => icons.map((icon) => icon.getBoundingClientRect().toJSON()))
    return [...new Set(boxes.map(({ width, x, y }) => [x, y, width].map(Math.round).join(" ")))].toSorted()
  }
  await signInAndPair(phone, sandbox)
  for (const size of [phone.viewportSize()!, { width: 1180, height: 820 }]) {
    await phone.setViewportSize(size)
    await phone.goto(sandbox.app)
    await phone.getByRole("heading", { name: "要你处理" }).waitFor()
    // The picture for the next start is stored once the screen rests.
    await phone.waitForFunction(() => localStorage.getItem("veskora:first-picture") !== null)
    const ofApp = await iconPlaces()
    await phone.route("**/RootApp*.js", () => {})
    await phone.reload({ waitUntil: "commit" })
    await phone.getByText("要你处理").waitFor()
    expect(await iconPlaces()).toEqual(ofApp)
    await phone.unroute("**/RootApp*.js")
  }
})

journey(
  "the high letters of a Chinese font leave titles and fields as they are",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "工作台")
    const title = phone.getByRole("heading", { name: /今天$/ })
    const sizeOf = (text: Locator) => text.evaluate((element) => getComputedStyle(element).fontSize)
    expect(await sizeOf(title)).toBe(await sizeOf(title.getByText("今天")))
    await phone.getByRole("button", { name: /^律助/ }).click()
    const field = phone.getByRole("textbox").last()
    await field.waitFor()
    // The field gets no scroll bar, though letters may stand out of their line.
    const room = await field.evaluate(
      ({ parentElement: around }) => around!.scrollHeight - around!.clientHeight
    )
    expect(room).toBe(0)
  }
)

const inBusyOffice = journey.extend("sandbox", { scope: "file" }, ({}, fixture) =>
  startSandbox(fixture, "--conversations", "500")
)

inBusyOffice("a long list draws no more rows while something covers it", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  const rows = phone.getByRole("button", { name: /^第二笔转账没有备注/ })
  await rows.first().click()
  // The answer moves its conversation in the list below.
  await enter(phone, "消息", "排版")
  await press(phone, "发送")
  await reads(phone, "需要补充的材料")
  expect(await phone.getByRole("button", { includeHidden: true }).count()).toBeLessThan(150)
})

inBusyOffice("a search that may not have found all says so", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  const note = phone.getByText("提到它的会话很多，可能没有找全。把词写得更具体些再找。")
  await enter(phone, "搜索会话", "证据")
  await note.waitFor()
  await enter(phone, "搜索会话", "举证责任在公司")
  await note.waitFor({ state: "detached" })
  await phone
    .getByRole("button", { name: /^证据目录和开庭准备/ })
    .first()
    .waitFor()
})
