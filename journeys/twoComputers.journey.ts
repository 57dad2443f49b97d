import { expect } from "vitest"
import { journeyIn } from "./kit/journey.ts"
import { pairByHand, signInAndPair } from "./kit/pairing.ts"
import { openComputers, openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { press, reads } from "./kit/touch.ts"

journeyIn("--computers", "4")(
  "what two computers have of the same case is kept apart",
  async ({ phone, sandbox }) => {
    const travel = sandbox.computers[3]!
    await signInAndPair(phone, sandbox)
    await openComputers(phone)
    await press(phone, "添加电脑")
    // Where there is a camera, it comes first.
    const byHand = phone.getByRole("button", { name: "手动输入地址" })
    await byHand
      .or(phone.getByRole("textbox", { name: "主机" }))
      .first()
      .waitFor()
    if (await byHand.isVisible()) await byHand.click()
    await pairByHand(phone, await consoleOf(sandbox).newPairingLink(travel))
    await reads(phone, "出差的笔记本")

    await openTab(phone, "工作台")
    await phone.getByRole("button", { name: /^全部 \d+ 件$/ }).click()
    const toDo = (title: string) => phone.getByRole("checkbox", { name: `标记完成：${title}` }).count()
    await expect.poll(() => toDo("举证期限届满")).toBe(2)
    expect(await toDo("核对证据目录")).toBe(2)

    // Each is ticked at its own computer.
    await phone.getByRole("checkbox", { name: "标记完成：核对证据目录" }).first().click()
    await phone.getByRole("button", { name: "撤回：核对证据目录" }).waitFor()
    await phone.waitForTimeout(1000)
    await phone.goto(sandbox.app)
    await openTab(phone, "工作台")
    await phone.getByRole("button", { name: /^全部 \d+ 件$/ }).click()
    await expect.poll(() => toDo("核对证据目录")).toBe(1)
  }
)
