import { expect } from "vitest"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journeyOnBoth } from "./kit/journey.ts"
import { office, pairByHand, signInAndPair, signInAndPairOverRelay } from "./kit/pairing.ts"
import { openComputers, openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { enter, press, reads } from "./kit/touch.ts"

type Steps = (phone: AnyPhone, sandbox: SandboxReady) => Promise<void>

/** Who is dishonest, and what the lawyer then sees. */
const DISHONEST: Readonly<Record<string, Steps>> = {
  "a relay that leaves out one frame in ten: a reply comes to its end": async (phone, sandbox) => {
    await signInAndPairOverRelay(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await enter(phone, "消息", "请详细分析")
    await press(phone, "发送")
    await phone.getByRole("button", { name: "停止助手" }).waitFor()
    await consoleOf(sandbox).switchOnService("relay", "leaves-out-frames")
    // If nothing follows a frame that was left out, the phone misses it only with the next sign of life, seconds later.
    await phone.getByRole("button", { name: "停止助手" }).waitFor({ state: "detached", timeout: 120_000 })
    await consoleOf(sandbox).switchOnService("relay")
  },

  "a relay that lists another key for a computer: only its own screen can say so": async (phone, sandbox) => {
    const [computer] = sandbox.computers
    const { pressAt, switchOnService } = consoleOf(sandbox)
    await signInAndPairOverRelay(phone, sandbox)
    // The computer no longer knows the phone, which is paired anew.
    for (const button of ["expire-tokens", "drop-sockets"]) await pressAt(computer!, button)
    await switchOnService("relay", "lists-another-key")
    await openComputers(phone)
    await phone.getByRole("button", { name: "添加电脑" }).first().click()
    await press(phone, "手动输入地址")
    await press(phone, "连接：办公室电脑")
    await reads(phone, "这台电脑以前连接过，但这次无法确认是不是同一台。请扫描电脑上的二维码来连接。")
    await switchOnService("relay")
  },

  "a computer that names another one's id: the lawyer decides, and nothing of the other is lost": async (
    phone,
    sandbox
  ) => {
    const [, impostor] = sandbox.computers
    await signInAndPair(phone, sandbox)
    await consoleOf(sandbox).switchOn(impostor!, "another-computer")
    await openComputers(phone)
    await phone.getByRole("button", { name: "添加电脑" }).first().click()
    await press(phone, "手动输入地址")
    await pairByHand(phone, await consoleOf(sandbox).newPairingLink(impostor!))
    await phone.getByText(/^这台电脑自称是已连接的“办公室电脑”/).waitFor()
    await press(phone, "取消")
    await reads(phone, "没有连接，原来的电脑没有变化。")
    await consoleOf(sandbox).switchOn(impostor!)
    await phone.goto(sandbox.app)
    await openComputers(phone)
    await reads(phone, "直连 · 未加密 · 已连接")
  },

  "a mailbox that dates what it keeps: what is shown is as old as its computer says": async (
    phone,
    sandbox
  ) => {
    const [computer] = sandbox.computers
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "工作台")
    await phone.getByRole("button", { name: /^全部 \d+ 件$/ }).click()
    await consoleOf(sandbox).setAwake(computer!, false)
    await phone.getByRole("checkbox", { name: "标记完成：整理庭审笔录" }).first().click()
    await expect.poll(async () => (await office(sandbox)).opened.length).toBe(1)
    await consoleOf(sandbox).switchOnService("mailbox", "false-dates")
    await phone.goto(sandbox.app)
    await openTab(phone, "工作台")
    await phone
      .getByText(/^办公室电脑 离线，看的是 \d\d:\d\d 同步的那份$/)
      .filter({ visible: true })
      .waitFor()
    await consoleOf(sandbox).switchOnService("mailbox")
    await consoleOf(sandbox).setAwake(computer!, true)
  }
}

for (const [who, steps] of Object.entries(DISHONEST)) {
  journeyOnBoth(who, ({ phone, sandbox }) => steps(phone, sandbox))
}
