import type { SandboxReady } from "../../sandbox/startSandbox.ts"
import type { AnyPhone } from "./anyPhone.ts"
import { openComputers } from "./places.ts"
import { consoleOf, type SandboxComputer } from "./sandboxConsole.ts"
import { signIn } from "./signingIn.ts"
import { enter, press, reads } from "./touch.ts"

/** Fills in the form, as someone does who reads both from the computer's screen. */
export const pairByHand = async (page: AnyPhone, pairingLink: string) => {
  const { hash, origin, search } = new URL(pairingLink)
  await enter(page, "主机", origin + search)
  await enter(page, "配对码", new URLSearchParams(hash.slice(1)).get("token") ?? "")
  await press(page, "添加电脑")
}

/** Goes from the main tabs to the list of conversations. In a wide window the tab shows that list itself. */
export const openConversations = async (page: AnyPhone) => {
  const tab = page.getByRole("tab", { name: "会话" })
  const list = page.getByRole("textbox", { name: "搜索会话" })
  // After a reload, a browser may already show the list.
  await tab.or(list).first().waitFor()
  if (await list.isVisible()) return
  await tab.click()
  const sidebar = page.getByRole("button", { name: "打开侧栏", exact: true })
  await sidebar.or(list).first().waitFor()
  if (await list.isVisible()) return
  await sidebar.click()
  await press(page, "会话列表")
}

/** Signs in on a new phone, pairs a computer by this link, and goes on to the list of its conversations. */
export const signInAndPairBy = async (page: AnyPhone, sandbox: SandboxReady, pairingLink: string) => {
  await signIn(page, sandbox)
  await press(page, "手动输入地址")
  await pairByHand(page, pairingLink)
  await openConversations(page)
}

/** Signs in and pairs a computer with a new link: each link serves one phone, and a journey may be made twice. */
export const signInAndPair = async (
  page: AnyPhone,
  sandbox: SandboxReady,
  computer: SandboxComputer = sandbox.computers[0]!
) => signInAndPairBy(page, sandbox, await consoleOf(sandbox).newPairingLink(computer))

/** Pairs one more computer, from wherever the phone is. */
export const pairAnother = async (
  page: AnyPhone,
  sandbox: SandboxReady,
  computer: SandboxComputer,
  pairingLink?: string
) => {
  await openComputers(page)
  await press(page, "添加电脑")
  // On a device with a camera, the page that scans a code comes first.
  const byHand = page.getByRole("button", { name: "手动输入地址" })
  const form = page.getByRole("textbox", { name: "主机" })
  await byHand.or(form).first().waitFor()
  // The camera may see a code before she has pressed, which opens the form, too.
  if (await byHand.isVisible()) await Promise.any([byHand.click(), form.waitFor()])
  await pairByHand(page, pairingLink ?? (await consoleOf(sandbox).newPairingLink(computer)))
  // If two computers have the same name, a number stands before it.
  await page
    .getByText(new RegExp(`${computer.label}$`))
    .last()
    .waitFor()
  while ((await phonesAt(sandbox, computer)) === 0) await page.waitForTimeout(100)
}

/** The office's computer, as the console shows it. */
export const office = (sandbox: SandboxReady) => consoleOf(sandbox).shown(sandbox.computers[0]!)

/** How many phones are connected to a computer. */
export const phonesAt = async (sandbox: SandboxReady, computer: SandboxComputer): Promise<number> =>
  (await consoleOf(sandbox).shown(computer)).phones.length

/** Answers as the user does at the computer, once it shows the same digits as the phone. */
export const answerAtComputer = async (phone: AnyPhone, sandbox: SandboxReady, allow: boolean) => {
  await phone.getByText("请在电脑上核对相同的安全码，再点允许").waitFor()
  const { digits } = (await office(sandbox)).relay.request
  await reads(phone, `${digits.slice(0, 3)} · ${digits.slice(3)}`)
  await consoleOf(sandbox).letIn(sandbox.computers[0]!, allow)
}

/** The same as `signInAndPair`, for a computer that can also be reached while it is elsewhere or asleep. */
export const signInAndPairOverRelay = async (page: AnyPhone, sandbox: SandboxReady) => {
  await signIn(page, sandbox)
  await press(page, "连接这台电脑：办公室电脑")
  await answerAtComputer(page, sandbox, true)
  await openConversations(page)
}
