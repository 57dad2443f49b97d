import { setTimeout as pause } from "node:timers/promises"
import { journeyIn } from "./kit/journey.ts"
import { pairAnother, signInAndPair } from "./kit/pairing.ts"
import { openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { press } from "./kit/touch.ts"

const DAY = 24 * 3_600_000
const LONGEST = 4 * 60_000

// This office is in court on the day on which the sandbox starts, by Shanghai's clock. So no journey may run over midnight.
const untilMidnight = DAY - ((Date.now() + 8 * 3_600_000) % DAY)
if (untilMidnight < LONGEST) await pause(untilMidnight)

journeyIn("--untidy")(
  "on a day in court all of it is there, also while one of two computers of one name sleeps",
  async ({ phone, sandbox }) => {
    const [desk, laptop] = sandbox.computers.slice(-2)
    await signInAndPair(phone, sandbox, desk)
    await pairAnother(phone, sandbox, laptop!)
    await openTab(phone, "案件")
    const ofBoth = [1, 2].map((number) => `打开案件 苏晓棠诉陆既明民间借贷，电脑${number}`)
    for (const name of ofBoth) await phone.getByRole("button", { name }).waitFor()

    // On a day in court, what has no hour is there, too.
    await openTab(phone, "工作台")
    const visit = phone.getByText(/朝阳区看守所$/)
    await visit.waitFor()
    await phone.getByText(/第二仲裁庭$/).waitFor()

    // The app names the computer whose copy of the case will get the PDF.
    await openTab(phone, "工具")
    await phone.getByRole("button", { name: /^拍卷转 PDF/ }).click()
    await phone.getByRole("button", { name: /^电脑[12] · 苏晓棠诉陆既明民间借贷.*存进案件产出/ }).waitFor()
    await openTab(phone, "工作台")

    await consoleOf(sandbox).setAwake(desk!, false)
    await phone.getByText("电脑1 离线").last().waitFor()
    await visit.waitFor()
    await openTab(phone, "案件")
    await press(phone, ofBoth[0]!)
    // On some days of the week, the workbench below has it, too.
    await phone.getByText("寄出调解协议", { exact: true }).last().waitFor()
  }
)
