import type { SandboxReady } from "../../sandbox/startSandbox.ts"
import type { AnyPhone } from "./anyPhone.ts"
import { openMe } from "./places.ts"
import { consoleOf } from "./sandboxConsole.ts"
import { enter, press, reads } from "./touch.ts"

/** The number that a new sandbox knows, and its owner. */
export const KNOWN_PHONE = "13800138000"

/** Waits until somebody is signed in: the first screen then has a button with her name, or offers to connect a computer. */
export const isSignedIn = (page: AnyPhone) =>
  page
    .getByRole("button", { name: /^(?:我的|沈律师)(?:，|$)/ })
    .or(page.getByRole("heading", { name: "连上你的电脑" }))
    .waitFor()

/** The service sends a number one code a minute. */
export const askForCode = async (page: AnyPhone, phone: string) => {
  await enter(page, "手机号", phone)
  await press(page, "获取验证码")
  await page.getByRole("button", { name: /^\d+ 秒后重发$/ }).waitFor()
}

/** Signs in on a new phone. Without a computer, the app then shows how to connect one. */
export const signIn = async (page: AnyPhone, sandbox: SandboxReady) => {
  await askForCode(page, KNOWN_PHONE)
  await enter(page, "验证码", await consoleOf(sandbox).smsCode(KNOWN_PHONE))
  await press(page, "登录")
  await isSignedIn(page)
}

/** Signs in, and goes on to the tabs without connecting a computer. */
export const signInAlone = async (page: AnyPhone, sandbox: SandboxReady) => {
  await signIn(page, sandbox)
  await press(page, "先不连")
}

/** Signs up with a number that the service does not know yet. */
export const register = async (page: AnyPhone, sandbox: SandboxReady, number: string) => {
  const { invite, smsCode } = consoleOf(sandbox)
  await press(page, "还没有梧岚账号？注册新账号")
  await enter(page, "邀请码", await invite())
  await askForCode(page, number)
  await enter(page, "验证码", await smsCode(number))
  await press(page, "注册并登录")
}

export const signOut = async (page: AnyPhone) => {
  await openMe(page)
  await press(page, "退出登录")
  await page.getByRole("alertdialog").getByRole("button", { name: "退出登录" }).click()
  await reads(page, "已退出登录。")
}
