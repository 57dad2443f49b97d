import { expect } from "vitest"
import { journey, journeyOnBoth } from "./kit/journey.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { askForCode, isSignedIn, KNOWN_PHONE, register, signInAlone, signOut } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

journey.afterEach(({ sandbox }) => consoleOf(sandbox).repairAccount())

journeyOnBoth(
  "a lawyer signs in with a code, and is greeted by name even while the service is down",
  async ({ phone, sandbox }) => {
    const { breakAccount, smsCode } = consoleOf(sandbox)
    await press(phone, "登录")
    await reads(phone, "请填写手机号、验证码")
    await askForCode(phone, "+86 138 0013 8000")
    const code = await smsCode(KNOWN_PHONE)
    await enter(phone, "验证码", String((Number(code) + 1) % 1_000_000).padStart(6, "0"))
    await press(phone, "登录")
    await reads(phone, "验证码不对")
    await enter(phone, "验证码", code)
    await press(phone, "登录")
    await isSignedIn(phone)
    await press(phone, "先不连")

    // The name is shown before it is saved.
    await untilKept(phone)
    await breakAccount({ as: "html" })
    await phone.goto(sandbox.app)
    await isSignedIn(phone)
    await signOut(phone)
    await phone.goto(sandbox.app)
    await phone.getByRole("heading", { name: "登录梧岚" }).waitFor()
    expect(await phone.getByText("已退出登录。").count()).toBe(0)
  }
)

journeyOnBoth(
  "who has chosen another name elsewhere is greeted by it when she comes back to the conversations",
  async ({ leaveFor, phone, sandbox }) => {
    const { callUser } = consoleOf(sandbox)
    await signInAlone(phone, sandbox)
    await phone.getByRole("tab", { name: "会话" }).click()
    await phone.getByRole("heading", { name: /，沈律师$/ }).waitFor()
    await callUser(KNOWN_PHONE, "老沈")
    await leaveFor(60_000)
    await phone.getByRole("tab", { name: "工具" }).click()
    await phone.getByRole("tab", { name: "会话" }).click()
    await phone.getByRole("heading", { name: /，老沈$/ }).waitFor()
    await callUser(KNOWN_PHONE, "沈律师")
  }
)

journey("the code is typed where the keyboard is, and Enter goes on", async ({ phone, sandbox }) => {
  const { invite, smsCode } = consoleOf(sandbox)
  await press(phone, "还没有梧岚账号？注册新账号")
  await enter(phone, "邀请码", await invite())
  await askForCode(phone, "13900004444")
  await phone.keyboard.type(await smsCode("13900004444"))
  await phone.keyboard.press("Enter")
  await isSignedIn(phone)
})

journey("a session that could not be read can be read again", async ({ phone, sandbox }) => {
  await register(phone, sandbox, "13900002222")
  await isSignedIn(phone)

  await phone.addInitScript(() => {
    const open = indexedDB.open.bind(indexedDB)
    indexedDB.open = () => {
      throw new DOMException("The disk does not answer.")
    }
    addEventListener("pointerdown", () => (indexedDB.open = open), { capture: true })
  })
  await phone.reload()
  await press(phone, "无法读取登录状态，请重试。")
  await isSignedIn(phone)
})

journey(
  "a new number is asked for an invite, and works until its session is refused",
  async ({ sandbox, tablet }) => {
    const { expireAccountTokens, invite, smsCode } = consoleOf(sandbox)
    const number = "13900001111"
    await enter(tablet, "手机号", number)
    await press(tablet, "获取验证码")
    await reads(tablet, "这个号码还没注册，填写邀请码即可注册")
    expect(await tablet.getByText("邀请码无效").count()).toBe(0)
    await enter(tablet, "邀请码", "NOSUCHIN")
    await press(tablet, "获取验证码")
    await reads(tablet, "邀请码无效")

    await enter(tablet, "邀请码", await invite())
    await askForCode(tablet, number)
    await enter(tablet, "验证码", await smsCode(number))
    await press(tablet, "登录")
    await isSignedIn(tablet)

    // Left open, the app might notice the expired sign-in before it is started again, and show its notice too early.
    await tablet.goto("about:blank")
    await expireAccountTokens()
    await tablet.goto(sandbox.app)
    await reads(tablet, "登录已过期，请重新登录。")
    await tablet.reload()
    await tablet.getByRole("heading", { name: "登录梧岚" }).waitFor()
  }
)

journey(
  "a service that is slow, broken or away is told apart, and never holds up the form",
  async ({ phone, sandbox }) => {
    const { breakAccount, repairAccount } = consoleOf(sandbox)
    await phone.clock.install()
    await phone.reload()
    await phone.getByRole("tab", { name: "密码登录" }).click()
    await enter(phone, "手机号", KNOWN_PHONE)
    await enter(phone, "密码", "no such password")

    const answers = [
      [{ as: "html" }, "请求失败，请稍后再试"],
      [{ as: "busy" }, "操作太频繁，请 30 秒后再试"],
      [{ as: "slow", delayMs: 300 }, "手机号或密码错误"]
    ] as const
    for (const [fault, sentence] of answers) {
      await breakAccount(fault)
      await press(phone, "登录")
      await reads(phone, sentence)
    }

    await breakAccount({ as: "silence" })
    await press(phone, "登录")
    await reads(phone, "请稍候")
    await phone.clock.fastForward(10_000)
    await reads(phone, "网络连接失败，请检查网络")

    await repairAccount()
    await phone.context().setOffline(true)
    await press(phone, "登录")
    await reads(phone, "网络连接失败，请检查网络")
    await phone.context().setOffline(false)
    await press(phone, "登录")
    await reads(phone, "手机号或密码错误")
  }
)

journey("the field that is typed in stays above the keyboard", async ({ phone }) => {
  await press(phone, "还没有梧岚账号？注册新账号")
  const invite = phone.getByRole("textbox", { name: "邀请码" })
  await invite.focus()
  const height = 400
  await phone.setViewportSize({ width: 390, height })
  await expect
    .poll(async () => {
      const box = await invite.boundingBox()
      return box !== null && box.y >= 0 && box.y + box.height <= height - 72
    })
    .toBe(true)
  await phone.keyboard.type("WELCOME")
  expect(await invite.inputValue()).toBe("WELCOME")
})
