import { expect } from "vitest"
import { journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { toMainTabs } from "./kit/places.ts"
import { decide } from "./kit/touch.ts"

journeyOnBoth("a note keeps its chosen case when it is taken back or put off", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await toMainTabs(phone)
  await phone.getByRole("button", { name: /^律助/ }).click()
  const chosen = phone.getByRole("radio", { name: /^澄屿云仓诉万榆建材买卖合同/ })
  await chosen.click()
  await decide(phone, "归进去")
  await decide(phone, "撤销：把这条随记归到案子里")
  await expect.poll(() => chosen.isChecked()).toBe(true)
  // All cards can be put off, so this takes the button just before "归进去".
  const buttons = phone.getByRole("button", { name: /^(稍后|归进去)$/ })
  let place = 0
  while ((await buttons.nth(place).innerText()) !== "归进去") place++
  await decide(phone, buttons.nth(place - 1))
  await decide(phone, phone.getByRole("button", { name: "明早 8:00", exact: true }))
  await phone.getByRole("button", { name: /^稍后提醒/ }).click()
  await expect.poll(() => chosen.isChecked()).toBe(true)
})
