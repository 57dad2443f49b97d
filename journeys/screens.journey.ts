import { expect, inject } from "vitest"
import { journey } from "./journey.ts"
import { signInAndPair } from "./pairing.ts"
import { runSandbox } from "./runSandbox.ts"
import { enter, press, reads, signInAlone } from "./signingIn.ts"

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
    await signInAlone(phone, sandbox)
    await phone.context().setOffline(true)
    await phone.getByRole("tab", { name: "工具" }).click()
    await reads(phone, "这个页面第一次打开需要网络，连上后会自动打开。")
    await phone.context().setOffline(false)
    await phone.getByRole("button", { name: /计算器$/ }).waitFor()
  }
)

const inBusyOffice = journey.extend("sandbox", { scope: "file" }, async ({}, { onCleanup }) => {
  const { ready, stop } = await runSandbox(inject("app"), "--conversations", "500")
  onCleanup(stop)
  return ready
})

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
