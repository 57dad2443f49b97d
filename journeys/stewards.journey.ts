import { expect } from "vitest"
import { journeyIn } from "./kit/journey.ts"
import { office, pairAnother, signInAndPairOverRelay } from "./kit/pairing.ts"
import { toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide } from "./kit/touch.ts"

journeyIn("--computers", "4")(
  "with two stewards, each is named, one press from the other, and hears only what is decided on its own cards",
  async ({ phone, sandbox }) => {
    const [atOffice, , , travel] = sandbox.computers
    await signInAndPairOverRelay(phone, sandbox)
    await pairAnother(phone, sandbox, travel!)
    await toMainTabs(phone)
    const chip = (label: string) =>
      phone.getByRole("radio", { name: new RegExp(`^${label}(?: 离线)? · \\d+ 项`) })
    const waitingAt = async (label: string) => Number((await chip(label).innerText()).match(/\d+/))
    await phone.getByRole("button", { name: /^律助/ }).click()
    await chip(travel!.label).waitFor()
    expect(await chip(atOffice!.label).isChecked()).toBe(true)
    const before = [await waitingAt(atOffice!.label), await waitingAt(travel!.label)]

    // The steward of a computer that sleeps can be looked at, and its cards decided.
    await chip(travel!.label).click()
    await expect.poll(() => chip(travel!.label).isChecked()).toBe(true)
    await consoleOf(sandbox).setAwake(atOffice!, false)
    await phone.getByRole("tab", { name: "今天", exact: true }).click()
    const deadline = phone.getByRole("button", { name: "加入期限：打卡汇总的质证意见" })
    await decide(phone, deadline)
    await deadline.waitFor({ state: "detached" })
    await expect.poll(() => waitingAt(travel!.label)).toBe(before[1]! - 1)
    expect(await waitingAt(atOffice!.label)).toBe(before[0])

    await chip(atOffice!.label).click()
    await phone.getByText(/^电脑未在线/).waitFor()
    await phone.getByRole("tab", { name: "今天", exact: true }).click()
    await decide(phone, deadline)
    await expect.poll(async () => (await office(sandbox)).opened.length).toBe(1)
    await expect.poll(() => waitingAt(atOffice!.label)).toBe(before[0]! - 1)

    // Once the computer is awake, another phone takes it over.
    await consoleOf(sandbox).setAwake(atOffice!, true)
    await phone.getByText(/^电脑未在线/).waitFor({ state: "detached" })
    await consoleOf(sandbox).letGo(atOffice!, "mobile_replaced")
    await phone.getByRole("radio", { name: new RegExp(`^${atOffice!.label} 别处在用`) }).waitFor()

    // For a card of a computer that is away, a case can be chosen all the same.
    await chip(travel!.label).click()
    await consoleOf(sandbox).setAwake(travel!, false)
    await phone.getByText(/^电脑端暂未连接/).waitFor()
    await decide(phone, phone.getByRole("button", { name: "别的案子…" }).first())
    await phone.getByRole("dialog").getByText("周砚秋诉贺临川民间借贷").waitFor()
  }
)
