import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journeyOnAndroidAlone, journeyWithRealLists } from "./kit/journey.ts"
import { pairAnother, signInAndPair } from "./kit/pairing.ts"
import { openMe, openTab, toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { signIn, signInAlone, signOut } from "./kit/signingIn.ts"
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
    await consoleOf(sandbox).publishApp()
    await signInAlone(phone, sandbox)
    await press(phone, "立即重启")
    await phone.getByText(/^已更新到 .+ 的版本$/).waitFor()
    await signOut(phone)
    await signIn(phone, sandbox)
    await openMe(phone)
    await phone.getByText(/^版本 1\.0\.0/).waitFor()
  }
)

journeyWithRealLists(
  "larger letters change nothing about where she is, and leave every way open and every title readable",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await pairAnother(phone, sandbox, sandbox.computers[1]!)
    await openSteward(phone)
    phone.changeDisplay({ width: 360, fontScale: 2 })
    const center = phone.getByRole("button", { name: "打开助理中心" })
    await expect.poll(async () => (await center.boundingBox())!.width).toBeGreaterThanOrEqual(36)
    const { width, x } = (await center.boundingBox())!
    expect(x + width).toBeLessThanOrEqual(360)
    await phone.getByRole("tab", { name: "今天" }).click()
    // A note about the other computer's cards stands on the same line. It must leave room for this title.
    const waiting = phone.getByRole("heading", { name: "等你确认" })
    await expect.poll(async () => (await waiting.boundingBox())!.width).toBeGreaterThan(100)
    await center.click()
    await reads(phone, "提醒习惯")
  }
)

journeyWithRealLists(
  "the field is where it belongs after a pause in which the keyboard went without a word",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openSteward(phone)
    const field = phone.getByRole("textbox", { name: FIELD })
    const top = async () => (await field.boundingBox())!.y
    const atFoot = await top()
    await field.click()
    await expect.poll(top).toBeLessThan(atFoot - 200)
    await phone.leaveFor(60_000)
    await expect.poll(top).toBe(atFoot)
    await field.click()
    await expect.poll(top).toBeLessThan(atFoot - 200)
  }
)

journeyOnAndroidAlone(
  "whoever puts the keyboard away from an answer can write to the steward again",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openSteward(phone)
    const field = phone.getByRole("textbox", { name: FIELD })
    const answer = phone.getByRole("textbox", { name: "例如 2026-12-20" })
    await answer.click()
    await field.waitFor({ state: "detached" })
    phone.screen.keyboard.putAway()
    await field.waitFor()
    // The field still has the focus, so pressing it again causes no event for the app.
    await answer.click()
    await field.waitFor({ state: "detached" })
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

journeyWithRealLists(
  "what the phone shows first stands where the app then has it",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "工作台")
    await reads(phone, "要你处理")
    const title = phone.getByText("工作台", { exact: true }).first()
    const y = async () => (await title.boundingBox())!.y
    const before = await y()
    // What the first screen shows is written down once it rests.
    await phone.waitForTimeout(2000)
    await phone.goto(sandbox.app)
    expect(await y()).toBe(before)
  }
)

journeyWithRealLists(
  "who turns the phone while she reads a long judgment reads on at her line, and sees what she searches for",
  async ({ drag, phone, sandbox }) => {
    const points = Array.from(
      { length: 200 },
      (_, index) => `第${index + 1}点：${"双方均应按照约定全面履行各自的义务。".repeat(4)}`
    )
    const payments = Array.from({ length: 60 }, (_, index) => `| 第${index + 1}笔 | 现金 |\n`)
    const judgment = [...points, `| 付款 | 方式 |\n| --- | --- |\n${payments.join("")}`].join("\n\n")
    await consoleOf(sandbox).writeSettlement(sandbox.computers[0]!, judgment)
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await press(phone, "会话设置")
    await press(phone, "案卷文件")
    await press(phone, "和解协议.md")
    const y = async () => (await phone.getByText(/^第120点：/).boundingBox())!.y
    await drag(await y())
    // Time to read.
    await phone.waitForTimeout(500)
    for (const [width, height] of [
      [844, 390],
      [390, 844]
    ] as const) {
      phone.changeDisplay({ width, height })
      await expect.poll(async () => Math.abs(await y())).toBeLessThan(300)
    }

    // The phone reads the paper again when she comes back to it, and an agent has written more above her line.
    const line = await y()
    const added = points.slice(0, 40).map((point) => `补充${point}`)
    await consoleOf(sandbox).writeSettlement(sandbox.computers[0]!, [...added, judgment].join("\n\n"))
    await press(phone, "问这份")
    await phone.goBack()
    await phone.getByText(/^补充第40点：/).waitFor()
    await expect.poll(y).toBe(line)

    await press(phone, "找")
    // Copied out of a paper in which it took two lines.
    await enter(phone, "在这份文书里找", "第50\n笔")
    /** How far the row above the one that is found is from the top of the screen. */
    const top = async () => Math.abs((await phone.getByText("第49笔").boundingBox())!.y)
    await expect.poll(top).toBeLessThan(400)
    await drag(-3000)
    expect(await top()).toBeGreaterThan(2000)
    // There is only one such row, so the button leads back to it.
    await press(phone, "下一处")
    await expect.poll(top).toBeLessThan(400)
  }
)
