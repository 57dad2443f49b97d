import { expect } from "vitest"
import { journeyIn } from "./kit/journey.ts"
import { pairAnother, signInAndPair } from "./kit/pairing.ts"
import { openTab } from "./kit/places.ts"
import { untilKept } from "./kit/untilKept.ts"

journeyIn("--computers", "4")(
  "what two computers have of the same case is kept apart",
  async ({ phone, sandbox }) => {
    const travel = sandbox.computers[3]!
    await signInAndPair(phone, sandbox)
    await pairAnother(phone, sandbox, travel)

    await openTab(phone, "工作台")
    await phone.getByRole("button", { name: /^全部 \d+ 件$/ }).click()
    const toDo = (title: string) => phone.getByRole("checkbox", { name: `标记完成：${title}` }).count()
    await expect.poll(() => toDo("举证期限届满")).toBe(2)
    expect(await toDo("核对证据目录")).toBe(2)

    // Each is ticked at its own computer.
    await phone.getByRole("checkbox", { name: "标记完成：核对证据目录" }).first().click()
    await phone.getByRole("button", { name: "撤回：核对证据目录" }).waitFor()
    await untilKept(phone)
    await phone.goto(sandbox.app)
    await openTab(phone, "工作台")
    await phone.getByRole("button", { name: /^全部 \d+ 件$/ }).click()
    await expect.poll(() => toDo("核对证据目录")).toBe(1)
  }
)
