import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { randomUUID } from "node:crypto"
import { expect } from "vitest"
import { Phone } from "../sandbox/computers/phone.testing.ts"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journey, journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, UNSEEN_MS, untilRead } from "./kit/touch.ts"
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

// All cards of the sandbox are gone after this journey, so it is the last one.
journey(
  "a card that comes where a day or a ready-made request was is not decided by the finger that was going to that",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    const link = await consoleOf(sandbox).newPairingLink(sandbox.computers[0]!)
    const other = await (await Phone.pair(link)).connect()
    const { infoCards = [], waiting } = await other.call<VeskoraAssistantSnapshot>(
      "veskora.assistant.snapshot"
    )
    const decideElsewhere = (cardId: string, version: number | undefined, decision: string) =>
      other.call("veskora.assistant.decide", { commandId: randomUUID(), cardId, version, decision })
    const { id: deadlineId, version: asked = 0 } = waiting.find(({ kind }) => kind === "deadline_add")!
    for (const { id, version } of [...waiting, ...infoCards])
      await decideElsewhere(id, version, id === deadlineId ? "approve" : "dismiss")

    // The deadline is taken back on another device. Its button comes to where the days of the week are.
    await openSteward(phone)
    await phone.getByRole("tab", { name: "今天", exact: true }).click()
    await phone.getByRole("button", { name: /^今天，/ }).waitFor()
    await untilRead(phone)
    await decideElsewhere(deadlineId, asked + 1, "undo")
    const decided = await consoleOf(sandbox).countFromNow("veskora.assistant.decide")
    const enterIt = phone.getByRole("button", { name: /^加入期限：/ })
    let unseenAt = Date.now()
    while (!(await enterIt.isVisible())) {
      unseenAt = Date.now()
      await phone.waitForTimeout(10)
    }
    const button = (await enterIt.boundingBox())!
    await phone.touchscreen.tap(button.x + button.width / 2, button.y + button.height / 2)
    const isSoon = Date.now() - unseenAt < UNSEEN_MS
    await untilRead(phone)
    if (isSoon) expect(await decided()).toBe(0)
    await decideElsewhere(deadlineId, asked + 2, "dismiss")
    await phone.getByRole("tab", { name: "对话", exact: true }).click()

    // With a few answers, the conversation is longer than the screen, and its end stays in place.
    for (let answers = 0; answers < 3; answers++)
      await other.call("veskora.assistant.runPatrol", { commandId: randomUUID() })
    const request = phone.getByText("跟进", { exact: true }).last()
    await request.waitFor()
    await untilRead(phone)
    const { height, width, x, y } = (await request.boundingBox())!
    const text = `把 ${Date.now()} 号椅子搬走`
    const spoken = {
      commandId: text,
      text,
      projectId: null,
      recordedAt: "2027-03-02T09:00",
      durationMs: 1000
    }
    await other.call("veskora.capture.note", spoken)
    other.close()
    let lastMissedAt = Date.now()
    while (await request.isVisible()) {
      lastMissedAt = Date.now()
      await phone.waitForTimeout(10)
    }
    await phone.touchscreen.tap(x + width / 2, y + height / 2)
    const isInTime = Date.now() - lastMissedAt < UNSEEN_MS
    await untilRead(phone)
    if (isInTime) expect(await phone.getByText("不用了", { exact: true }).count()).toBe(0)
  }
)
