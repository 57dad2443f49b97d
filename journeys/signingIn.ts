import { readFileSync } from "node:fs"
import type { CallFault } from "../sandbox/faults.ts"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import type { AnyPhone } from "./anyPhone.ts"

/** The number that a new sandbox knows, and its owner. */
export const KNOWN_PHONE = "13800138000"

export type SandboxComputer = SandboxReady["computers"][number]

/** The sandbox's console: what the lawyer's other devices show, and switches that make things go wrong. */
export const consoleOf = (sandbox: SandboxReady) => {
  const call = async (method: string, path: string, body?: object) => {
    const response = await fetch(sandbox.console + path, {
      method,
      ...(body && { headers: { "content-type": "application/json" }, body: JSON.stringify(body) })
    })
    if (!response.ok) throw new Error(`${method} ${path} was answered with ${response.status}`)
    const text = await response.text()
    return text === "" ? undefined : JSON.parse(text)
  }
  return {
    smsCode: async (phone: string): Promise<string> =>
      (await call("GET", "/state")).messages.find((message: { phone: string }) => message.phone === phone)
        .code,
    invite: async (): Promise<string> => (await call("GET", "/state")).invites[0].code,
    breakAccount: (...calls: ReadonlyArray<CallFault>) =>
      call("PATCH", "/services/account/faults", { calls }),
    repairAccount: () => call("DELETE", "/services/account/faults"),
    expireAccountTokens: () => call("POST", "/services/account/expire-tokens"),
    /** A new release of the app, as it is. */
    publishApp: () => call("POST", "/services/app/publish"),
    breakComputer: ({ environmentId }: SandboxComputer, ...calls: ReadonlyArray<CallFault>) =>
      call("PATCH", `/computers/${environmentId}/faults`, { calls }),
    /** The computer's own switches that are on from now; the others go off. */
    switchOn: ({ environmentId }: SandboxComputer, ...on: ReadonlyArray<string>) =>
      call("PATCH", `/computers/${environmentId}/faults`, { on }),
    /** A button of the computer's, by its name in the sandbox. */
    pressAt: ({ environmentId }: SandboxComputer, button: string) =>
      call("POST", `/computers/${environmentId}/${button}`),
    /** What is heard in whatever is spoken from now on. */
    say: ({ environmentId }: SandboxComputer, text: string) =>
      call("POST", `/computers/${environmentId}/texts/speech`, { text }),
    /** A link serves one phone. */
    newPairingLink: async ({ environmentId }: SandboxComputer): Promise<string> =>
      (await call("POST", `/computers/${environmentId}/pairing-link`)).pairingLink,
    rename: ({ environmentId }: SandboxComputer, label: string) =>
      call("POST", `/computers/${environmentId}/label`, { label }),
    setAwake: ({ environmentId }: SandboxComputer, awake: boolean) =>
      call("POST", `/computers/${environmentId}/awake`, { awake }),
    /** Answers the phone that wants in over the relay. */
    letIn: ({ environmentId }: SandboxComputer, allow: boolean) =>
      call("POST", `/computers/${environmentId}/relay/request`, { allow }),
    /** Has the relay tell the phone that is connected why it is let go. */
    letGo: ({ environmentId }: SandboxComputer, notice: string) =>
      call("POST", `/computers/${environmentId}/relay/end`, { notice }),
    /** A computer as the console shows it. */
    shown: async ({ environmentId }: SandboxComputer) =>
      (await call("GET", "/state")).computers.find(
        (computer: SandboxComputer) => computer.environmentId === environmentId
      ),
    /** How often something was asked of any server, as the console names it. */
    countRequests: async (request: string): Promise<number> =>
      (await call("GET", "/state")).requests.filter((seen: { request: string }) => seen.request === request)
        .length
  }
}

export const press = (page: AnyPhone, name: string) => page.getByRole("button", { name, exact: true }).click()

/** The file that comes of a press. */
export const downloaded = async (page: AnyPhone, button: string) => {
  const download = page.waitForEvent("download")
  await press(page, button)
  const file = await download
  return { name: file.suggestedFilename(), bytes: readFileSync(await file.path()) }
}

export const enter = (page: AnyPhone, field: string, text: string) =>
  page.getByRole("textbox", { name: field, exact: true }).fill(text)

export const reads = (page: AnyPhone, sentence: string) => page.getByText(sentence, { exact: true }).waitFor()

/** Whoever is signed in has her own button in a corner of the first screen, or is led to her computer. */
export const isSignedIn = (page: AnyPhone) =>
  page
    .getByRole("button", { name: /^(?:我的|沈律师)(?:，|$)/ })
    .or(page.getByRole("heading", { name: "连上你的电脑" }))
    .waitFor()

/** Back to where the tabs are, from a screen or two above them. */
export const toMainTabs = async (page: AnyPhone) => {
  const tabs = page.getByRole("tab", { name: "工具" })
  const back = page.getByRole("button", { name: "返回上一级" })
  while (!(await tabs.isVisible())) {
    await back.or(tabs).first().click()
    await page.waitForTimeout(400)
  }
}

export const openTab = async (page: AnyPhone, name: string) => {
  await toMainTabs(page)
  await page.getByRole("tab", { name }).click()
}

export const openMe = async (page: AnyPhone) => {
  await toMainTabs(page)
  await press(page, "我的")
}

/** From the first screen to the calculators. */
export const openCalculators = async (page: AnyPhone) => {
  await openTab(page, "工具")
  await page.getByRole("button", { name: /计算器$/ }).click()
}

/** From the first screen to the computers, two steps away. Where there is none yet, the second adds one. */
export const openComputers = async (page: AnyPhone) => {
  await openMe(page)
  await page
    .getByRole("button", { name: /，(?:在线|离线|连接异常|正在连接)|^添加电脑/ })
    .first()
    .click()
}

/** From the computers back. */
export const goHome = async (page: AnyPhone) => {
  await press(page, "返回上一级")
  await press(page, "返回上一级")
}

/** The service sends a number one code a minute. */
export const askForCode = async (page: AnyPhone, phone: string) => {
  await enter(page, "手机号", phone)
  await press(page, "获取验证码")
  await page.getByRole("button", { name: /^\d+ 秒后重发$/ }).waitFor()
}

/** From the first screen of a new phone to what the app shows then: without a computer, how to connect one. */
export const signIn = async (page: AnyPhone, sandbox: SandboxReady) => {
  await askForCode(page, KNOWN_PHONE)
  await enter(page, "验证码", await consoleOf(sandbox).smsCode(KNOWN_PHONE))
  await press(page, "登录")
  await isSignedIn(page)
}

/** The same, and on to the tabs without a computer. */
export const signInAlone = async (page: AnyPhone, sandbox: SandboxReady) => {
  await signIn(page, sandbox)
  await press(page, "先不连")
}

/** The same for a number that the service does not know yet. */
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
