import type { Page } from "playwright-core"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import { askForCode, consoleOf, enter, KNOWN_PHONE, press } from "./signingIn.ts"

/** From the first screen of a new phone to the list of a computer's conversations. */
export const signInAndPair = async (page: Page, sandbox: SandboxReady, pairingLink: string) => {
  await askForCode(page, KNOWN_PHONE)
  await enter(page, "验证码", await consoleOf(sandbox).smsCode(KNOWN_PHONE))
  await press(page, "登录")
  await press(page, "添加电脑")
  await press(page, "手动输入地址")
  const { hash, origin } = new URL(pairingLink)
  await enter(page, "主机", origin)
  await enter(page, "配对码", new URLSearchParams(hash.slice(1)).get("token") ?? "")
  await press(page, "添加电脑")
}
