import { expect } from "vitest"
import { journey } from "./journey.ts"
import { signInAndPair } from "./pairing.ts"
import { enter, press, reads } from "./signingIn.ts"

journey("a lawyer sees what the agent is at, and afterwards what it did", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox, sandbox.computers[0]!.pairingLink!)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await enter(phone, "消息", "看所有步骤")
  await press(phone, "发送")
  await phone.getByRole("button", { name: "正在运行 rg" }).waitFor()

  // All of it is one line once it is over, which opens where it stands.
  const fold = phone.getByRole("button", { name: /^运行了 \d+ 秒$/ })
  await fold.waitFor({ timeout: 60_000 })
  await reads(phone, "都核对过了：逾期利息是 61,250 元。")
  expect(await phone.getByRole("button", { name: /python3/ }).count()).toBe(0)
  const top = async () => (await fold.boundingBox())!.y
  const before = await top()
  await fold.click()
  await phone.getByRole("button", { name: "python3 利息.py，工具调用失败" }).waitFor()
  expect(Math.abs((await top()) - before)).toBeLessThan(2)

  // Step by step, down to what a program wrote.
  await phone.getByRole("button", { name: /^用了 企业查询 集成/ }).click()
  const steps = phone.getByRole("dialog")
  await steps.getByRole("button", { name: "ls 证据" }).click()
  await steps.getByText(/借条\.pdf\s+转账记录\.txt/).waitFor()
  await phone.keyboard.press("Escape")
  await steps.waitFor({ state: "detached" })

  // How a run ended is known also once the next one has begun.
  await enter(phone, "消息", "请详细分析")
  await press(phone, "发送")
  await reads(phone, "一、争议焦点")
  await press(phone, "停止助手")
  const notice = phone.getByText(/^你在 .+后停止了运行$/)
  await notice.waitFor()
  await enter(phone, "消息", "失败一次")
  await press(phone, "发送")
  const failure = phone.getByText("模型服务暂时没有响应，请稍后重试。")
  await failure.waitFor()
  await enter(phone, "消息", "你好")
  await press(phone, "发送")
  await reads(phone, "有具体要办的事，直接告诉我就可以。")
  await phone.waitForTimeout(1000)
  await phone.reload()
  await failure.waitFor()
  await notice.waitFor()
})

journey(
  "what the agent asks leave for is decided in the list, or where all of it can be read",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox, sandbox.computers[0]!.pairingLink!)
    const conversation = phone.getByRole("button", { name: /^利息能主张到哪里/ })
    await conversation.click()
    await enter(phone, "消息", "建一个日程")
    await press(phone, "发送")
    await reads(phone, "允许梧岚创建日程吗？")
    await press(phone, "返回上一级")
    await reads(phone, "风险等级：中")
    await press(phone, "批准")
    await phone.getByRole("button", { name: "批准" }).waitFor({ state: "detached" })
    await conversation.click()
    await reads(phone, "日程已经建好，提前一天会提醒您。")
    await phone.getByRole("button", { name: "已批准 · 日程已创建" }).waitFor()

    // A long command cannot be read in the list, and so not be approved there.
    await enter(phone, "消息", "看所有审批")
    await press(phone, "发送")
    await phone.getByRole("button", { name: /展开详情$/ }).waitFor()
    await press(phone, "返回上一级")
    await press(phone, "去处理")
    await phone.getByRole("button", { name: /展开详情$/ }).click()
    await press(phone, "拒绝")
    await reads(phone, "读取 家里的旧电脑/扫描件")
  }
)
