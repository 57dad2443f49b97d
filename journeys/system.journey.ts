import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journeyOnAndroidAlone, journeyWithRealLists } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { openMe, toMainTabs } from "./kit/places.ts"
import { signInAlone } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"

// What the phone's system does to the app, or says of it.

const FIELD = "跟律师助理说…"

const openSteward = async (phone: AnyPhone) => {
  await toMainTabs(phone)
  await phone.getByRole("button", { name: /^律助/ }).click()
  await phone.getByRole("textbox", { name: FIELD }).waitFor()
}

journeyOnAndroidAlone(
  "an update of the app knows for which service it was installed",
  async ({ phone, sandbox }) => {
    await phone.getByRole("textbox", { name: "手机号" }).waitFor()
    phone.runningUpdate = "0198f2c4-5d10-7a3e-9c41-2f6d8e0b7a55"
    await phone.goto(sandbox.app)
    await signInAlone(phone, sandbox)
    await openMe(phone)
    await phone.getByText(/^版本 1\.0\.0/).waitFor()
  }
)

journeyWithRealLists(
  "larger letters change nothing about where she is, and leave every way open",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openSteward(phone)
    phone.changeDisplay({ width: 360, fontScale: 2 })
    const center = phone.getByRole("button", { name: "打开助理中心" })
    await expect.poll(async () => (await center.boundingBox())!.width).toBeGreaterThanOrEqual(36)
    const { width, x } = (await center.boundingBox())!
    expect(x + width).toBeLessThanOrEqual(360)
    await center.click()
    await reads(phone, "提醒习惯")
  }
)

journeyOnAndroidAlone("an activity that is made anew has what was typed", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await enter(phone, "消息", "还没写完的话")
  phone.recreateActivity()
  await phone.getByRole("tab", { name: "会话" }).click()
  await press(phone, "打开侧栏")
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await phone.getByRole("textbox", { name: "消息" }).getByText("还没写完的话").waitFor()
})
