import type { Page } from "playwright-core"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import { enter, press, signIn } from "./signingIn.ts"

/** Fills in the form, as someone does who reads both from the computer's screen. */
export const pairByHand = async (page: Page, pairingLink: string) => {
  const { hash, origin } = new URL(pairingLink)
  await enter(page, "主机", origin)
  await enter(page, "配对码", new URLSearchParams(hash.slice(1)).get("token") ?? "")
  await press(page, "添加电脑")
}

/** From the first screen of a new phone to the list of a computer's conversations. */
export const signInAndPair = async (page: Page, sandbox: SandboxReady, pairingLink: string) => {
  await signIn(page, sandbox)
  await press(page, "手动输入地址")
  await pairByHand(page, pairingLink)
}
