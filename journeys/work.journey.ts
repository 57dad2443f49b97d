import { expect } from "vitest"
import { journey, journeyOnBoth } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

journeyOnBoth(
  "a lawyer sees what the agent is at, and afterwards what it did",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await enter(phone, "消息", "看所有步骤")
    await press(phone, "发送")
    await phone.getByRole("button", { name: "正在运行 rg" }).waitFor()

    // When the run is over, its steps become one line, which can be unfolded.
    const fold = phone.getByRole("button", { name: /^运行了 \d+ 秒$/ })
    await fold.waitFor({ timeout: 60_000 })
    await reads(phone, "都核对过了：逾期利息是 16,000 元。")
    expect(await phone.getByRole("button", { name: /python3/ }).count()).toBe(0)
    await fold.click()
    await phone.getByRole("button", { name: "python3 利息.py，工具调用失败" }).waitFor()

    // Step by step, down to what a program wrote.
    await phone.getByRole("button", { name: /^用了 企业查询 集成/ }).click()
    const steps = phone.getByRole("dialog")
    await steps.getByRole("button", { name: "ls 证据" }).click()
    await steps.getByText(/借条\.pdf\s+转账记录\.txt/).waitFor()
    await phone.keyboard.press("Escape")
    await steps.waitFor({ state: "detached" })

    // How a run ended is known also once the next one has begun.
    await enter(phone, "消息", "请逐页核对")
    await press(phone, "发送")
    await reads(phone, "第 1 页")
    await decide(phone, "停止助手")
    const notice = phone.getByText(/^你在.+后停止了运行$/)
    await notice.waitFor()
    await enter(phone, "消息", "失败一次")
    await decide(phone, "发送")
    const failure = phone.getByText("模型服务暂时没有响应，请稍后重试。")
    await failure.waitFor()
    await enter(phone, "消息", "你好")
    await press(phone, "发送")
    await reads(phone, "有具体要办的事，直接告诉我就可以。")
    await untilKept(phone)
    await phone.goto(sandbox.app)
    await openConversations(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await failure.waitFor()
    await notice.waitFor()
  }
)

journey("what the agent did opens where its line stands", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^员工手册修订/ }).click()
  await enter(phone, "消息", "看所有步骤")
  await press(phone, "发送")
  const fold = phone.getByRole("button", { name: /^运行了 \d+ 秒$/ })
  await fold.waitFor({ timeout: 60_000 })
  // When the work ends, the button "停止助手" disappears, and the room that it took a moment later.
  await phone.getByRole("button", { name: "停止助手" }).waitFor({ state: "detached" })
  await phone.waitForTimeout(500)
  const top = async () => (await fold.boundingBox())!.y
  const before = await top()
  await fold.click()
  await phone.getByRole("button", { name: "python3 利息.py，工具调用失败" }).waitFor()
  expect(Math.abs((await top()) - before)).toBeLessThan(2)
})
