import type { Page } from "playwright-core"
import { expect } from "vitest"
import { journey } from "./journey.ts"
import { signInAndPair } from "./pairing.ts"
import { askForCode, consoleOf, enter, isSignedIn, KNOWN_PHONE, press, reads } from "./signingIn.ts"

/** Where every screen is found that a link can open, with what stands for its parameters. */
const addressesOf = async (page: Page, home: string, samples: Readonly<Record<string, string>>) => {
  await page.goto(`${home}?routes`)
  await page.getByRole("link").first().waitFor()
  const addresses = await page
    .getByRole("link")
    .evaluateAll((all) => all.map((link) => link.getAttribute("href")!))
  return addresses.map((address) =>
    address.replace(/(?<=\/):(\w+)/g, (_, name: string) => samples[name] ?? "unknown")
  )
}

/** Each of them starts the app. */
const MANY_STARTS = { timeout: 300_000 }

journey(
  "every link opens its screen, from which the way back leads home",
  MANY_STARTS,
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox, sandbox.computers[0]!.pairingLink!)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await phone.waitForURL(/threads/)
    const [, , environmentId = "", threadId = ""] = new URL(phone.url()).pathname.split("/")
    const samples = { environmentId, threadId, scene: "interest" }
    const addresses = await addressesOf(phone, sandbox.app, samples)
    expect(addresses.length).toBeGreaterThan(30)

    const wrong: Array<string> = []
    for (const address of addresses) {
      await phone.goto(address)
      // The screen has drawn something that can be pressed or read.
      await phone.getByRole("heading").or(phone.getByRole("button")).first().waitFor()
      const { pathname } = new URL(phone.url())
      const isLost = await phone.getByText(/^(?:找不到页面|这个页面出错了)$/).count()
      if (isLost > 0 || pathname.replace(/\/$/, "") !== new URL(address).pathname.replace(/\/$/, ""))
        wrong.push(`${address} shows ${pathname}`)
    }
    expect(wrong).toEqual([])

    await phone.goto(`${sandbox.app}/threads/${environmentId}/${threadId}`)
    await press(phone, "返回上一级")
    await isSignedIn(phone)
    await phone.goto(`${sandbox.app}/nowhere`)
    await reads(phone, "找不到页面")
    await press(phone, "返回首页")
    await isSignedIn(phone)
  }
)

journey("a link waits until its reader has signed in", async ({ phone, sandbox }) => {
  await phone.goto(`${sandbox.app}/tools/calculator`)
  await askForCode(phone, KNOWN_PHONE)
  await enter(phone, "验证码", await consoleOf(sandbox).smsCode(KNOWN_PHONE))
  await press(phone, "登录")
  await reads(phone, "选一个场景")
})
