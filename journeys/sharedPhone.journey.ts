import type { Page } from "playwright-core"
import { expect } from "vitest"
import { journey } from "./journey.ts"
import { signInAndPair } from "./pairing.ts"
import { askForCode, consoleOf, enter, press, reads, register, signIn, signOut } from "./signingIn.ts"

/** The sockets that the page has open at any time. */
const socketsOf = (page: Page): ReadonlySet<unknown> => {
  const open = new Set<unknown>()
  page.on("websocket", (socket) => {
    open.add(socket)
    socket.on("close", () => open.delete(socket))
  })
  return open
}

journey("two lawyers share a phone, and neither sees the cases of the other", async ({ phone, sandbox }) => {
  const sockets = socketsOf(phone)
  const conversation = phone.getByRole("button", { name: /^利息能主张到哪里/ })
  await signInAndPair(phone, sandbox, sandbox.computers[0]!.pairingLink!)
  await conversation.waitFor()
  await signOut(phone)
  await expect.poll(() => sockets.size).toBe(0)

  const colleague = "13900003333"
  await register(phone, sandbox, colleague)
  await phone.getByRole("heading", { name: "另一个账号的电脑" }).waitFor()
  await press(phone, "退出登录")

  await signIn(phone, sandbox)
  await conversation.waitFor()
  await expect.poll(() => sockets.size).toBe(1)
  await signOut(phone)

  await askForCode(phone, colleague)
  await enter(phone, "验证码", await consoleOf(sandbox).smsCode(colleague))
  await press(phone, "登录")
  await press(phone, "移除并继续")
  await reads(phone, "连上你的电脑")
  expect(sockets.size).toBe(0)
})
