import { expect, inject, test } from "vitest"
import { runSandbox } from "../runSandbox.ts"
import { consoleOf, KNOWN_PHONE } from "../signingIn.ts"
import { PhoneMemory } from "./nativeModules.ts"
import { startApp } from "./startApp.ts"

test("the app for phones leads from signing in to a spoken note and to an answer, and knows it again without a network", async ({
  onTestFinished
}) => {
  const sandbox = await runSandbox()
  const memory = new PhoneMemory()
  const { app, computers } = sandbox.ready
  const started: Array<ReturnType<typeof startApp>> = []
  const start = () => {
    started.push(startApp(inject("phoneApp"), app, memory))
    return started.at(-1)!
  }
  onTestFinished(async () => {
    for (const { stop } of started) stop()
    await sandbox.stop()
  })

  const first = start()
  const { enter, press, reads } = first.screen
  await enter("手机号", KNOWN_PHONE)
  await press("获取验证码")
  await reads("秒后重发")
  await enter("验证码", await consoleOf(sandbox.ready).smsCode(KNOWN_PHONE))
  await press("登录")

  await press("手动输入地址")
  const { hash, origin } = new URL(computers[0]!.pairingLink!)
  await enter("主机", origin)
  await enter("配对码", new URLSearchParams(hash.slice(1)).get("token")!)
  await press("添加电脑")

  await press("新建")
  await reads("说完自动归案")
  await press("记一笔")
  await reads("00:01")
  await press("停下")
  await reads("随记归进了")

  await press("会话")
  await press("打开侧栏")
  await press("会话列表")
  await press("员工手册修订")
  // The home screen below has a field of the same name.
  await reads("新入职的员工在签合同时一并签收")
  await enter("消息", "请帮我整理证据目录")
  await press("发送")
  const answer = "有具体要办的事，直接告诉我就可以。"
  await reads(answer)
  await expect.poll(() => memory.holds(answer), { timeout: 10_000 }).toBe(true)
  first.stop()

  // The computers sleep, and the system has ended the app in the meantime.
  for (const { environmentId } of computers) {
    const address = `${sandbox.ready.console}/computers/${environmentId}/awake`
    await fetch(address, { method: "POST", body: JSON.stringify({ awake: false }) })
  }
  const { screen } = start()
  await screen.press("会话")
  await screen.press("打开侧栏")
  await screen.press("会话列表")
  await screen.press("员工手册修订")
  await screen.reads(answer)
  expect(started.flatMap(({ failures }) => failures)).toEqual([])
})
