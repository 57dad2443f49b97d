import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const NOTE = "把这条随记归到案子里"

const openSteward = async (phone: AnyPhone) => {
  await toMainTabs(phone)
  await phone.getByRole("button", { name: /^律助/ }).click()
}

journeyOnBoth(
  "a dictated note that was dismissed can be taken back, and is gone for good a moment later",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openSteward(phone)
    const fileIt = phone.getByRole("button", { name: "归进去", exact: true })
    const dismiss = async () => {
      await fileIt.waitFor()
      // All cards have a button "不用", so this takes the one just before "归进去".
      const buttons = phone.getByRole("button", { name: /^(不用|归进去)$/ })
      let place = 0
      while ((await buttons.nth(place).innerText()) !== "归进去") place++
      await decide(phone, buttons.nth(place - 1))
    }
    const takeBack = phone.getByRole("button", { name: `撤销：${NOTE}` })
    await dismiss()
    await decide(phone, takeBack)
    await fileIt.waitFor()
    // Had it not been taken back, it would be gone for good after five seconds.
    await phone.waitForTimeout(6000)
    expect(await fileIt.count()).toBe(1)

    // The app ends before the computer has heard of it, unless the machine is busy.
    const told = await consoleOf(sandbox).countFromNow("veskora.assistant.decide")
    await dismiss()
    await takeBack.waitFor()
    await untilKept(phone)
    await phone.goto(sandbox.app)
    await expect.poll(told).toBe(1)
    await openSteward(phone)
    await phone.getByText(NOTE).first().waitFor({ state: "detached" })
    expect(await fileIt.count()).toBe(0)
  }
)
