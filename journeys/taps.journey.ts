import { randomUUID } from "node:crypto"
import { isDeepStrictEqual } from "node:util"
import type { Page } from "playwright-core"
import { expect } from "vitest"
import { Phone } from "../sandbox/computers/phone.testing.ts"
import type { AnyPhone, Found } from "./kit/anyPhone.ts"
import { askElsewhere } from "./kit/askElsewhere.ts"
import {
  journey,
  journeyOnAndroidAlone,
  journeyOnBoth,
  journeyWithRealLists,
  journeyWithRealListsOnBoth
} from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { photographOf } from "./kit/photograph.ts"
import { beginIn, openMe, openTab, toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { signIn, signInAlone } from "./kit/signingIn.ts"
import { decide, enter, press, reads, swipeLeft, UNSEEN_MS, untilRead } from "./kit/touch.ts"

const LAST_CARD = "以后直接登记法定期限"

type Place = NonNullable<Awaited<ReturnType<Found["boundingBox"]>>>

const placesOf = async (all: Found): Promise<ReadonlyArray<Place>> =>
  Promise.all(
    Array.from({ length: await all.count() }, async (_, index) => (await all.nth(index).boundingBox())!)
  )

/** Lists draw their rows in any order, and on a busy phone some come late. */
const lowestAtRest = async (phone: AnyPhone, all: Found): Promise<Place> => {
  await all.first().waitFor()
  let before = await placesOf(all)
  while (true) {
    await phone.waitForTimeout(1000)
    const places = await placesOf(all)
    if (isDeepStrictEqual(places, before)) return places.toSorted((a, b) => b.y - a.y)[0]!
    before = places
  }
}

/**
 * Looks again and again until something on the screen has changed. Answers when it was last seen as before: on a busy machine,
 * a tap may come so late that it is meant for what is there by then.
 */
const lastSeenUnchanged = async (phone: AnyPhone, isUnchanged: () => Promise<boolean>): Promise<number> => {
  const begunAt = Date.now()
  let [lastSeenAt, lookedAt] = [begunAt, begunAt]
  while (await isUnchanged()) {
    if (lookedAt - begunAt > 30_000) throw new Error("nothing on the screen has changed for half a minute")
    lastSeenAt = lookedAt
    await phone.waitForTimeout(10)
    lookedAt = Date.now()
  }
  return lastSeenAt
}

/**
 * Taps here, and once more as soon as that has brought something. Answers how many milliseconds lay between: on a busy machine,
 * the second tap may come so late that it is meant for what is there by then.
 */
const tapImpatiently = async (
  phone: AnyPhone,
  { x, y }: Pick<Place, "x" | "y">,
  brought: Found
): Promise<number> => {
  const firstAt = Date.now()
  await phone.touchscreen.tap(x, y)
  await brought.waitFor()
  await phone.touchscreen.tap(x, y)
  const between = Date.now() - firstAt
  // What the second tap decided would show by now.
  await phone.waitForTimeout(1000)
  return between
}

/** The network is gone for so many milliseconds. */
const losingNetwork = async (phone: AnyPhone, milliseconds: number) => {
  await phone.context().setOffline(true)
  await phone.waitForTimeout(milliseconds)
  await phone.context().setOffline(false)
}

const middleOf = ({ height, width, x, y }: Place) => ({ x: x + width / 2, y: y + height / 2 })

// Comes first: the cards of a longer conversation would stay where they are.
journeyWithRealListsOnBoth(
  "when the steward can be reached again, its cards move, and no press lands on another request or switch",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    const pressAsTheyMove = async (buttons: Found, call: string) => {
      // Without a network, a page that has never been open doesn't come.
      await buttons.first().waitFor()
      await phone.context().setOffline(true)
      await phone
        .getByText(/显示上次同步内容/)
        .first()
        .waitFor()
      await lowestAtRest(phone, buttons)
      const { height, width, x, y } = (await buttons.first().boundingBox())!
      const asked = await consoleOf(sandbox).countFromNow(call)
      await phone.context().setOffline(false)
      const lastMissedAt = await lastSeenUnchanged(
        phone,
        async () => (await buttons.first().boundingBox())!.y === y
      )
      // The next button is now where the lower edge of the first one was.
      await phone.touchscreen.tap(x + width / 2, y + height - 4)
      const isInTime = Date.now() - lastMissedAt < UNSEEN_MS
      // Time for the phone to connect, and to send what was pressed.
      await phone.waitForTimeout(3000)
      if (isInTime) expect(await asked()).toBe(0)
    }
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 木屿科技/ }).click()
    await phone.getByRole("button", { name: /^律助/ }).last().click()
    await pressAsTheyMove(
      phone.getByRole("button", { name: /(最急的三件事|法定届满日)$/ }),
      "veskora.assistant.sendPrompt"
    )
    await press(phone, "切回全局")
    await phone.getByRole("tab", { name: "任务", exact: true }).click()
    await pressAsTheyMove(phone.getByRole("switch", { name: /^持续跟进/ }), "veskora.assistant.toggleRoutine")
  }
)

journeyWithRealListsOnBoth(
  "the second of two taps decides nothing that has only just come under the finger",
  async ({ phone, sandbox }) => {
    /**
     * Taps a second time as soon as `decided` has gone from under the finger. Answers whether that was soon enough: on a
     * busy machine the second tap may come so late that it is meant for what is there by then.
     */
    const tapTwice = async ({ height, width, x, y }: Place, decided: Found): Promise<boolean> => {
      const tap = () => phone.touchscreen.tap(x + width / 2, y + height / 2)
      await tap()
      const lastSeenAt = await lastSeenUnchanged(phone, () => decided.isVisible())
      await tap()
      const isInTime = Date.now() - lastSeenAt < UNSEEN_MS
      // What the second tap decided would show by now.
      await phone.waitForTimeout(1000)
      return isInTime
    }
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await enter(phone, "消息", "建一个日程")
    await press(phone, "发送")
    await reads(phone, "允许梧岚创建日程吗？")
    await untilRead(phone)
    const allow = phone.getByRole("button", { name: "批准", exact: true })
    if (await tapTwice((await allow.boundingBox())!, allow))
      expect(await phone.getByRole("dialog").count()).toBe(0)

    // A question comes while she has the sheet behind "+" open. As soon as she closes it, the field below the question gives
    // way, and the options move down to where the finger was going.
    await reads(phone, "日程已经建好，提前一天会提醒您。")
    await press(phone, "添加附件")
    await askElsewhere(sandbox, "民间借贷-周砚秋-1", "写一封律师函")
    await phone.getByText("写明期限和后果").waitFor()
    await untilRead(phone)
    const first = (await phone.getByText("留有余地，争取对方主动履行").boundingBox())!
    const second = (await phone.getByText("写明期限和后果").boundingBox())!
    await phone.keyboard.press("Escape")
    await phone.waitForTimeout(50)
    // Below the options is the field for an answer of her own.
    await phone.touchscreen.tap(second.x + 10, 2 * second.y - first.y + second.height / 2)
    await untilRead(phone)
    expect(await phone.getByRole("radio", { checked: true }).count()).toBe(0)

    await toMainTabs(phone)
    await phone.getByRole("button", { name: /^律助/ }).click()
    const turnTo = (page: string) => phone.getByRole("tab", { name: page, exact: true }).click()
    const left = async () => {
      await turnTo("今天")
      return parseInt((await phone.getByText(/^还有 \d+ 项待处理/).innerText()).slice(3), 10)
    }
    const before = await left()
    await turnTo("对话")
    // When this card goes, the ones above it move down. Their last buttons are the same, and come under the finger.
    const isFirstInTime = await tapTwice(
      await lowestAtRest(phone, phone.getByRole("button", { name: "不用", exact: true })),
      phone.getByText(LAST_CARD)
    )
    const between = await left()
    if (isFirstInTime) expect(between).toBe(before - 1)
    const deadline = phone.getByRole("button", { name: "加入期限：打卡汇总的质证意见" })
    if (await tapTwice(await lowestAtRest(phone, deadline), deadline)) expect(await left()).toBe(between - 1)
  }
)

journey("two taps on a card of today open it, and do not decide it", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await toMainTabs(phone)
  await phone.getByRole("button", { name: /^律助/ }).click()
  const today = phone.getByRole("tab", { name: "今天", exact: true })
  const row = phone.getByRole("button", { name: "去确认：一审开庭延后", exact: true })
  const confirm = phone.getByRole("button", { name: "仍然改期", exact: true })
  await today.click()
  await decide(phone, row)
  const { height, width, x, y } = await lowestAtRest(phone, confirm)
  await today.click()
  // The row is now where the card's button will be.
  await phone.mouse.move(x, y)
  await phone.mouse.wheel(0, (await row.boundingBox())!.y - y)
  await expect.poll(async () => Math.round((await row.boundingBox())!.y - y)).toBe(0)
  await untilRead(phone)
  await phone.mouse.dblclick(x + width / 2, y + height / 2)
  await untilRead(phone)
  expect(await confirm.isVisible()).toBe(true)
})

journey(
  "the second of two taps that open a page of the steward's decides nothing there",
  async ({ phone, sandbox }) => {
    /** Taps twice where `button` will be, which the first tap brings. */
    const tapTwice = async (button: Found, place: Place, call: string) => {
      const asked = await consoleOf(sandbox).countFromNow(call)
      if ((await tapImpatiently(phone, middleOf(place), button)) < UNSEEN_MS) expect(await asked()).toBe(0)
    }
    await signInAndPair(phone, sandbox)
    await toMainTabs(phone)
    await phone.getByRole("button", { name: /^律助/ }).click()
    await press(phone, "打开助理中心")
    const rules = phone.getByRole("button", { name: /^权限与守则/ })
    const permission = phone.getByRole("radio", { name: "自动办理" }).first()
    await rules.click()
    const ofPermission = await lowestAtRest(phone, permission)
    await press(phone, "返回，权限与守则")
    await untilRead(phone)
    await tapTwice(permission, ofPermission, "veskora.assistant.setAutonomyTier")

    await press(phone, "返回，权限与守则")
    await phone.getByRole("button", { name: /^常办与提示词库/ }).click()
    const send = phone.getByRole("button", { name: "发给律师助理", exact: true })
    await phone.getByRole("button", { name: "按传票/裁定推算法定期限并加提醒" }).click()
    const ofSend = await lowestAtRest(phone, send)
    await phone.keyboard.press("Escape")
    await untilRead(phone)
    await tapTwice(send, ofSend, "veskora.assistant.sendPrompt")
  }
)

journeyWithRealListsOnBoth(
  "a card that the steward brings just then is not decided in place of the one that her finger was going to",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    const other = await Phone.pair(await consoleOf(sandbox).newPairingLink(sandbox.computers[0]!))
    const socket = await other.connect()
    // If the journey is tried again, the notes need other words.
    const words = ["椅子", "桌子", "柜子"].map((what) => `把 ${Date.now()} 号${what}搬走`)
    /** What is spoken on her other phone, and names no client, becomes a card. */
    const speak = (text: string) => {
      const note = {
        commandId: text,
        text,
        projectId: null,
        recordedAt: "2027-03-02T09:00",
        durationMs: 1000
      }
      return socket.call("veskora.capture.note", note)
    }
    await speak(words[0]!)
    await toMainTabs(phone)
    await phone.getByRole("button", { name: /^律助/ }).click()
    const first = phone.getByText(words[0]!).first()
    await first.waitFor()
    const { height, width, x, y } = await lowestAtRest(
      phone,
      phone.getByRole("button", { name: "不用", exact: true })
    )
    const tap = () => phone.touchscreen.tap(x + width / 2, y + height / 2)
    const top = async () => (await first.boundingBox())?.y
    const before = await top()
    await speak(words[1]!)
    const lastSeenAt = await lastSeenUnchanged(phone, async () => (await top()) === before)
    await tap()
    const isInTime = Date.now() - lastSeenAt < UNSEEN_MS
    await phone.waitForTimeout(1000)
    const dismissed = phone.getByText("不用了", { exact: true })
    if (isInTime) expect(await dismissed.count()).toBe(0)
    // By now, the lawyer has read the card.
    if ((await dismissed.count()) === 0) await tap()
    await dismissed.waitFor()

    // Nor does a card have another one of the steward's offers sent, for which one press is enough.
    await enter(phone, "跟律师助理说…", "接下来怎么办")
    await phone.getByRole("button", { name: "发送", exact: true, disabled: false }).last().click()
    const offer = phone.getByRole("radio", { name: /先申请保全/ }).last()
    let place = await lowestAtRest(phone, offer)
    const offeredAt = place.y
    const sent = await consoleOf(sandbox).countFromNow("veskora.assistant.sendPrompt")
    await speak(words[2]!)
    const offerSeenAt = await lastSeenUnchanged(phone, async () => {
      place = (await offer.boundingBox())!
      // On Android, a list that is drawn anew may first move it by a fraction of a point.
      return Math.abs(place.y - offeredAt) < 1
    })
    await phone.touchscreen.tap(middleOf(place).x, middleOf(place).y)
    const isOfferInTime = Date.now() - offerSeenAt < UNSEEN_MS
    await phone.waitForTimeout(1000)
    if (isOfferInTime) expect(await sent()).toBe(0)
    socket.close()
  }
)

journey(
  "what an agent asks anew for something else takes no press that was on its way, also behind a page or a window",
  async ({ phone, sandbox }) => {
    const approvals = await consoleOf(sandbox).countFromNow(
      "orchestration.dispatchCommand thread.approval.respond"
    )
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^不起诉的可能/ }).click()
    const allow = phone.getByRole("button", { name: "批准", exact: true })
    const changed = phone.getByText("删除证据目录", { exact: true })
    const pages: ReadonlyArray<{
      readonly open: () => Promise<unknown>
      readonly leave: () => Promise<unknown>
    }> = [
      { open: async () => {}, leave: async () => {} },
      { open: () => phone.getByRole("button", { name: /^案件：/ }).click(), leave: () => phone.goBack() },
      { open: () => press(phone, "会话设置"), leave: () => phone.keyboard.press("Escape") }
    ]
    for (const [index, { leave, open }] of pages.entries()) {
      const given = await approvals()
      await enter(phone, "消息", "改口")
      await press(phone, "发送")
      await reads(phone, "读取证据目录")
      await untilRead(phone)
      const { x, y } = middleOf((await allow.boundingBox())!)
      const isInReach = () =>
        phone.evaluate(
          (at) => document.elementFromPoint(at.x, at.y)?.closest("[role=button]")?.textContent === "批准",
          { x, y }
        )
      await open()
      if (index > 0) {
        await changed.waitFor({ state: "attached" })
        await untilRead(phone)
        await leave()
      }
      let lastMissedAt = Date.now()
      while (!(await changed.isVisible()) || !(await isInReach())) lastMissedAt = Date.now()
      await phone.touchscreen.tap(x, y)
      const isInTime = Date.now() - lastMissedAt < UNSEEN_MS
      await phone.waitForTimeout(1000)
      if (isInTime) expect(await approvals()).toBe(given)
      if ((await approvals()) === given) await decide(phone, allow)
      await phone.getByText("证据目录处理好了。").nth(index).waitFor()
    }
  }
)

journeyWithRealListsOnBoth(
  "what an agent asks leave for just then is not approved by a finger that was going to open another conversation",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const { breakComputer, countFromNow, newPairingLink } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox)
    // The phone follows the conversation that she has just looked at, and so shows the whole request at once.
    await phone
      .getByRole("button", { name: /^第二笔转账/ })
      .first()
      .click()
    await phone.getByRole("textbox", { name: "消息" }).waitFor()
    await press(phone, "返回上一级")
    const approvals = await countFromNow("orchestration.dispatchCommand thread.approval.respond")
    const elsewhere = await (await Phone.pair(await newPairingLink(office!))).connect()
    const command = (type: string, threadId: string, more: object) =>
      elsewhere.call("orchestration.dispatchCommand", { type, threadId, commandId: randomUUID(), ...more })
    const allow = phone.getByRole("button", { name: "批准", exact: true })
    /** Taps where the button stands as soon as it has come there. A tap that is late is meant for it. */
    const tapAtOnce = async (from?: number) => {
      const lastMissedAt = await lastSeenUnchanged(
        phone,
        async () => !(await allow.isVisible()) || (await allow.boundingBox())!.y === from
      )
      // A phone first draws the rows one upon the other.
      let { height, width, x, y } = (await allow.boundingBox())!
      let before = NaN
      while (y !== before) {
        before = y
        await phone.waitForTimeout(50)
        y = (await allow.boundingBox())!.y
      }
      const given = await approvals()
      await phone.touchscreen.tap(x + width / 2, y + height / 2)
      const isInTime = Date.now() - lastMissedAt < UNSEEN_MS
      await phone.waitForTimeout(1000)
      if (isInTime) expect(await approvals()).toBe(given)
      return { isInTime, y }
    }
    const ask = () =>
      command("thread.turn.start", "民间借贷-周砚秋-2", {
        message: { messageId: randomUUID(), role: "user", text: "建一个日程", attachments: [] },
        runtimeMode: "full-access",
        interactionMode: "default",
        createdAt: new Date().toISOString()
      })
    await ask()
    const first = await tapAtOnce()
    if (first.isInTime) {
      // A row that comes above the request moves it down to where the next conversation was.
      await command("thread.pin", "顾问-木屿科技-1", { orderKey: "a" })
      const second = await tapAtOnce(first.y)
      // So does the line that says how old the list is, while a slow computer sends that again.
      await breakComputer(office!, { call: "orchestration.subscribeShell", as: "slow", delayMs: 1500 })
      await losingNetwork(phone, 200)
      if (second.isInTime) await tapAtOnce(second.y)
      await breakComputer(office!)
    }
    if ((await approvals()) === 0) await decide(phone, allow)
    await expect.poll(approvals).toBe(1)

    // The next request comes while she reads another conversation. She goes back, and at once on to the next one.
    await phone
      .getByRole("button", { name: /^赔偿项目计算/ })
      .first()
      .click()
    await phone.getByRole("textbox", { name: "消息" }).waitFor()
    await ask()
    elsewhere.close()
    const back = middleOf(await lowestAtRest(phone, phone.getByRole("button", { name: "返回上一级" })))
    await phone.touchscreen.tap(back.x, back.y)
    await tapAtOnce()
    if ((await approvals()) === 1) await decide(phone, allow)
    await expect.poll(approvals).toBe(2)
  }
)

journeyWithRealListsOnBoth(
  "a line that comes or goes above the to-dos of a case has none of them ticked in place of another",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 周砚秋/ }).click()
    const toDos = phone.getByRole("checkbox", { name: /^标记完成/ })
    await lowestAtRest(phone, toDos)
    for (const isOffline of [true, false]) {
      const [first, second] = (await placesOf(toDos)).map(middleOf)
      await phone.context().setOffline(isOffline)
      const lastMissedAt = await lastSeenUnchanged(
        phone,
        async () => middleOf((await toDos.first().boundingBox())!).y === first!.y
      )
      // The edge of one box is now where the other one was.
      await phone.touchscreen.tap(first!.x, isOffline ? second!.y - 12 : first!.y + 12)
      const isInTime = Date.now() - lastMissedAt < UNSEEN_MS
      await untilRead(phone)
      const ticked = phone.getByRole("checkbox", { name: /^撤销完成/ })
      if (isInTime) expect(await ticked.count()).toBe(0)
    }

    // With the last date that is ahead, the figures above the to-dos go, too. The next tick must not take this one back.
    await press(phone, "返回案件列表")
    await phone.getByRole("button", { name: /^打开案件 恒杉/ }).click()
    const deadline = phone.getByRole("checkbox", { name: /^标记完成：补交鉴定材料截止/ })
    await lowestAtRest(phone, toDos)
    const above = middleOf((await toDos.first().boundingBox())!)
    await deadline.click()
    const tickedAt = Date.now()
    await lastSeenUnchanged(phone, async () => middleOf((await toDos.first().boundingBox())!).y === above.y)
    await phone.touchscreen.tap(above.x, above.y)
    const isInTime = Date.now() - tickedAt < UNSEEN_MS
    await untilRead(phone)
    if (isInTime) expect(await deadline.count()).toBe(0)
  }
)

journey(
  "who comes back after a hearing ticks no to-do, and decides no card, that has moved up to where she was going",
  async ({ leaveFor, phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "工作台")
    const toDos = phone.getByRole("checkbox", { name: /^标记完成/ })
    await lowestAtRest(phone, toDos)
    const before = (await toDos.first().boundingBox())!
    await leaveFor(6.5 * 3_600_000)
    const backAt = Date.now()
    const place = (await toDos.first().boundingBox())!
    const { x, y } = middleOf(place)
    await phone.touchscreen.tap(x, y)
    const isInTime = Date.now() - backAt < UNSEEN_MS
    await untilRead(phone)
    // On a day without a hearing, nothing has moved.
    if (isInTime && place.y !== before.y)
      expect(await phone.getByRole("checkbox", { checked: true }).count()).toBe(0)

    // The steward's page of today gets shorter once the last hearing has begun. The next card's button is then where this one was.
    await phone.getByRole("button", { name: /^律助/ }).click()
    await phone.getByRole("tab", { name: "今天", exact: true }).click()
    const copy = phone.getByRole("button", { name: /^复制：/ })
    const wanted = middleOf(await lowestAtRest(phone, copy))
    const decided = await consoleOf(sandbox).countFromNow("veskora.assistant.decide")
    await leaveFor(28 * 24 * 3_600_000)
    const againAt = Date.now()
    const hasMoved = middleOf((await copy.boundingBox())!).y !== wanted.y
    await phone.touchscreen.tap(wanted.x, wanted.y)
    const isAgainInTime = Date.now() - againAt < UNSEEN_MS
    await phone.waitForTimeout(1000)
    if (isAgainInTime && hasMoved) expect(await decided()).toBe(0)
  }
)

/** Taps on the button as soon as it has come, which presses nothing. A tap that is late is meant for it. */
const tapAsItComes = async (phone: Page, button: Found) => {
  const lastMissedAt = await lastSeenUnchanged(phone, async () => !(await button.isVisible()))
  const { x, y } = middleOf((await button.boundingBox())!)
  await phone.touchscreen.tap(x, y)
  const isInTime = Date.now() - lastMissedAt < UNSEEN_MS
  await untilRead(phone)
  if (isInTime) expect(await button.isVisible()).toBe(true)
}

journey(
  "a to-do that comes to a case is not ticked by a finger that was going to what was there before",
  async ({ leaveFor, phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await lowestAtRest(phone, phone.getByRole("checkbox", { name: /^标记完成/ }))
    const other = await Phone.pair(await consoleOf(sandbox).newPairingLink(sandbox.computers[0]!))
    const socket = await other.connect()
    const title = `复印户口本 ${Date.now()}`
    const toDo = { commandId: randomUUID(), projectId: "离婚-沈采薇", title, dueOn: null }
    await socket.call("veskora.workbench.createTask", toDo)
    socket.close()
    await leaveFor(5 * 60_000)
    await tapAsItComes(phone, phone.getByRole("checkbox", { name: `标记完成：${title}` }))
  }
)

journey("an update that has just come restarts the app under no finger", async ({ phone, sandbox }) => {
  await consoleOf(sandbox).publishApp()
  const restart = phone.getByRole("button", { name: "立即重启" })
  await Promise.all([signIn(phone, sandbox), tapAsItComes(phone, restart)])
})

journey(
  "photographs stay on the phone if she is about to add others just as it is known what became of their PDF",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { switchOn } = consoleOf(sandbox)
    const openImages = async () => {
      await openTab(phone, "工具")
      await phone.getByRole("button", { name: /^拍卷转 PDF，/ }).click()
    }
    await signInAndPair(phone, sandbox)
    await openImages()
    await switchOn(computer!, "images-halted")
    await press(phone, "添加素材")
    const choosing = phone.waitForEvent("filechooser")
    await press(phone, "从相册选")
    await (await choosing).setFiles(["微信记录", "第二页", "第三页", "第四页", "第五页"].map(photographOf))
    await press(phone, "下一步：看看排版")
    await press(phone, "生成 PDF")
    await reads(phone, "第 1 / 3 页")
    await phone.goto(sandbox.app)
    await openImages()
    await reads(phone, "电脑还在生成 PDF")
    await switchOn(computer!)
    await tapAsItComes(phone, phone.getByRole("button", { name: "已经有了" }))
  }
)

journeyWithRealListsOnBoth(
  "who has closed a menu with a tap on a to-do beside it ticks that with the next one",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "工作台")
    const box = phone.getByRole("checkbox", { name: /^标记完成/ }).first()
    await box.waitFor()
    await untilRead(phone)
    const { height, width, x, y } = (await box.boundingBox())!
    const tap = () => phone.touchscreen.tap(x + width / 2, y + height / 2)
    const ticks = await consoleOf(sandbox).countFromNow("veskora.workbench.completeTask")
    await press(phone, "新建")
    await phone.getByRole("menuitem", { name: /^加待办/ }).waitFor()
    await untilRead(phone)
    await tap()
    // After this pause, the second tap is too late for a double tap, also on a busy phone.
    await phone.waitForTimeout(600)
    await tap()
    await expect.poll(ticks).toBe(1)
  }
)

journeyWithRealListsOnBoth(
  "two taps on the case of a question give it to no other client",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await beginIn(phone, /^周砚秋/)
    await untilRead(phone)
    const opener = (await phone.getByRole("button", { name: /^案件：/ }).boundingBox())!
    const list = phone.getByRole("textbox", { name: "搜案名、当事人" })
    if ((await tapImpatiently(phone, middleOf(opener), list)) < UNSEEN_MS)
      expect(await list.isVisible()).toBe(true)
  }
)

const middle = (from: number, size: number, otherFrom: number, otherSize: number) =>
  (Math.max(from, otherFrom) + Math.min(from + size, otherFrom + otherSize)) / 2

/** Taps `opener` twice where that brings `brought`, and answers whether the second tap came soon enough. */
const tapTwice = async (
  phone: AnyPhone,
  opener: Found,
  brought: Found,
  close: () => Promise<unknown>,
  openingMs = 0
): Promise<boolean> => {
  await opener.click()
  const there = await lowestAtRest(phone, brought)
  await close()
  const here = await lowestAtRest(phone, opener)
  const x = middle(here.x, here.width, there.x, there.width)
  const y = middle(here.y, here.height, there.y, there.height)
  return (await tapImpatiently(phone, { x, y }, brought)) < openingMs + UNSEEN_MS
}

journey("the second of two taps that open a window decides nothing there", async ({ phone, sandbox }) => {
  const button = (name: string | RegExp) => phone.getByRole("button", { name }).first()
  await signInAndPair(phone, sandbox)
  const decisions = await consoleOf(sandbox).countFromNow("veskora.review.decide")
  await phone.goto(`${sandbox.app}/tools/contract-review`)
  await button(/^设备采购合同/).click()
  await button(/^中.*验收期限太短/).click()
  const close = () => phone.keyboard.press("Escape")
  if (await tapTwice(phone, button("改写后采纳"), button("确认采纳"), close))
    expect(await decisions()).toBe(0)
  await close()
  await press(phone, "返回上一级")
  const reject = () => button(/^驳回：违约/).click()
  await reject()
  const before = await decisions()
  if (await tapTwice(phone, button("已驳回"), button(/^采纳：违约/), reject))
    expect(await decisions()).toBe(before + 1)
})

journeyWithRealListsOnBoth(
  "the second of two taps on a case has none of its contracts reviewed",
  async ({ phone, sandbox }) => {
    const button = (name: string | RegExp) => phone.getByRole("button", { name }).first()
    await signInAndPair(phone, sandbox)
    const { breakComputer, countFromNow } = consoleOf(sandbox)
    const begun = await countFromNow("veskora.review.start")
    await phone.goto(`${sandbox.app}/tools/contract-review`)
    await button(/^审一份合同/).click()
    await button(/^案件里的文件/).click()
    await enter(phone, "搜案名、当事人", "贺临川")
    const back = () => press(phone, "返回上一级")
    const contract = button("委托代理合同.docx")
    if (!(await tapTwice(phone, button(/^周砚秋/), contract, back))) return
    expect(await begun()).toBe(0)
    const evidence = () => button("证据").click()
    await evidence()
    if (await tapTwice(phone, button("返回上一级目录"), contract, evidence)) expect(await begun()).toBe(0)

    // A folder may be open long before its files arrive.
    const [office] = sandbox.computers
    const delayMs = 800
    await breakComputer(office!, { call: "filesystem.browse", as: "slow", delayMs })
    const ofCase = `${sandbox.app}/cases/${office!.environmentId}/${encodeURIComponent("民间借贷-周砚秋")}`
    await phone.goto(`${ofCase}/files`)
    const folder = middleOf(await lowestAtRest(phone, button("法院文书")))
    const between = await tapImpatiently(phone, folder, button(/^受理案件通知书/))
    if (between < delayMs + UNSEEN_MS) expect(await button("返回上一级目录").isVisible()).toBe(true)
    await breakComputer(office!)
  }
)

const SLOW_MS = 800

/** From now on, the phone takes its time for whatever a tap brings. */
const slowDown = (phone: Page) =>
  phone.evaluate((slowMs) => {
    document.addEventListener("pointerup", () => {
      const end = performance.now() + slowMs
      while (performance.now() < end);
    })
  }, SLOW_MS)

journey(
  "the second of two taps on what opens a message field sends nothing that is half-written there",
  async ({ phone, sandbox }) => {
    const button = (name: string | RegExp) => phone.getByRole("button", { name }).last()
    await signInAndPair(phone, sandbox)
    const isKept = async (opener: Found, field: string, close: () => Promise<unknown>) => {
      await opener.click()
      await enter(phone, field, "对方律师说")
      await close()
      await slowDown(phone)
      if (await tapTwice(phone, opener, button("发送"), close, SLOW_MS))
        expect(await phone.getByRole("textbox", { name: field }).innerText()).toBe("对方律师说")
    }
    await toMainTabs(phone)
    await isKept(button(/^律助/), "跟律师助理说…", () => press(phone, "关闭律师助理"))
    const start = () => phone.goto(`${sandbox.app}/quick`)
    await start()
    await isKept(button("新对话"), "消息", () => press(phone, "返回上一级"))
    // After a start, the models come only when the field is there.
    await start()
    await isKept(button("新对话"), "消息", start)
  }
)

journey(
  "an impatient second tap on a slow phone sends and adds nothing half-written, and stops and ticks nothing",
  async ({ phone, sandbox }) => {
    const button = (name: string | RegExp) => phone.getByRole("button", { name }).last()
    const { countFromNow } = consoleOf(sandbox)
    const command = (type: string) => countFromNow(`orchestration.dispatchCommand thread.turn.${type}`)
    await signInAndPair(phone, sandbox)
    const [sent, stopped] = [await command("start"), await command("interrupt")]
    const ticked = await countFromNow("veskora.workbench.completeTask")

    // 快捷指令, and later a case, lie where the button is that sends.
    await button(/^第二笔转账/).click()
    await enter(phone, "消息", "对方律师说")
    const send = middleOf(await lowestAtRest(phone, button("发送")))
    await slowDown(phone)
    await press(phone, "添加附件")
    await lowestAtRest(phone, button("快捷指令"))
    const isInTime = async (brought: Found) =>
      (await tapImpatiently(phone, send, brought)) < SLOW_MS + UNSEEN_MS
    if (await isInTime(phone.getByText(/^逐条核对合同/))) expect(await sent()).toBe(0)

    await enter(phone, "消息", "详细分析一下")
    await untilRead(phone)
    if (await isInTime(button("停止助手"))) expect(await stopped()).toBe(0)

    const toDo = phone.getByRole("checkbox", { name: /^标记完成/ }).first()
    if (await tapTwice(phone, button(/^案件：/), toDo, () => phone.goBack(), SLOW_MS))
      expect(await ticked()).toBe(0)

    const added = await countFromNow("veskora.workbench.createTask")
    const [office] = sandbox.computers
    await phone.goto(`${sandbox.app}/cases/${office!.environmentId}/${encodeURIComponent("民间借贷-周砚秋")}`)
    const entry = phone.getByRole("menuitem", { name: /^加待办/ })
    const backToMenu = async () => {
      await press(phone, "返回上一级")
      await press(phone, "新建")
    }
    await press(phone, "新建")
    await entry.click()
    await enter(phone, "要做什么", "催法官")
    await backToMenu()
    await slowDown(phone)
    if (await tapTwice(phone, entry, button("加待办"), backToMenu, SLOW_MS)) expect(await added()).toBe(0)

    await phone.goto(`${sandbox.app}/chat`)
    await enter(phone, "消息", "对方律师说")
    await slowDown(phone)
    await button(/^选择案件/).click()
    await lowestAtRest(phone, button(/^杜远舟/))
    const before = await sent()
    if (await isInTime(button(/^案件：/))) expect(await sent()).toBe(before)
  }
)

journey(
  "an impatient second tap on what sends a question to the steward does not stop the answer",
  async ({ phone, sandbox }) => {
    const { breakComputer, countFromNow } = consoleOf(sandbox)
    const button = (name: string) => phone.getByRole("button", { name, exact: true })
    await signInAndPair(phone, sandbox)
    await toMainTabs(phone)
    await phone.getByRole("button", { name: /^律助/ }).click()
    await enter(phone, "跟律师助理说…", "详细分析一下")
    const stopped = await countFromNow("veskora.assistant.cancel")
    const delayMs = 900
    await breakComputer(sandbox.computers[0]!, { call: "veskora.assistant.sendPrompt", as: "slow", delayMs })
    const send = middleOf(await lowestAtRest(phone, button("发送")))
    if ((await tapImpatiently(phone, send, button("停止生成"))) < delayMs + UNSEEN_MS)
      expect(await stopped()).toBe(0)
    await breakComputer(sandbox.computers[0]!)
  }
)

journeyWithRealListsOnBoth(
  "the second of two taps that open a page rejects no risk of a contract there, and makes no PDF",
  async ({ phone, sandbox }) => {
    const button = (name: string | RegExp) => phone.getByRole("button", { name }).first()
    const back = () => press(phone, "返回上一级")
    const { countFromNow, newPairingLink } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox)
    const other = await (await Phone.pair(await newPairingLink(sandbox.computers[0]!))).connect()
    const source = { kind: "case_file", projectId: "民间借贷-周砚秋", path: "起诉状.md" }
    // New reviews stand above the finished one, and push it down to where the buttons of its risks will be.
    for (let begun = 0; begun < 4; begun++) await other.call("veskora.review.start", { source })
    other.close()
    const decisions = await countFromNow("veskora.review.decide")
    await phone.goto(`${sandbox.app}/tools/contract-review`)
    if (await tapTwice(phone, button(/^设备采购合同/), button(/^驳回：验收/), back))
      expect(await decisions()).toBe(0)

    const made = await countFromNow("veskora.images.export")
    await phone.goto(`${sandbox.app}/tools/image-processing`)
    await press(phone, "添加素材")
    const album = phone.waitForEvent("filechooser")
    await press(phone, "从相册选")
    await (await album).setFiles(photographOf("借条"))
    await reads(phone, "预览和生成用同一套排版")
    if (await tapTwice(phone, button("下一步：看看排版"), button("生成 PDF"), back))
      expect(await made()).toBe(0)
  }
)

journey(
  "of three quick taps on a slow phone, none decides what only the first one has brought",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await toMainTabs(phone)
    await phone.getByRole("button", { name: /^律助/ }).click()
    await press(phone, "打开助理中心")
    await phone.getByRole("button", { name: /^权限与守则/ }).click()
    const permission = phone.getByRole("radio", { name: "自动办理" }).first()
    const { x, y } = middleOf(await lowestAtRest(phone, permission))
    await press(phone, "返回，权限与守则")
    await untilRead(phone)
    const changed = await consoleOf(sandbox).countFromNow("veskora.assistant.setAutonomyTier")
    // The phone is busy as soon as it knows what is on the page.
    await phone.evaluate((slowMs) => {
      const drawing = new MutationObserver(() => {
        if (document.querySelector("[role=radio]") === null) return
        drawing.disconnect()
        const end = performance.now() + slowMs
        while (performance.now() < end);
      })
      drawing.observe(document.body, { childList: true, subtree: true })
    }, SLOW_MS)
    const finger = await phone.context().newCDPSession(phone)
    const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: Array<{ x: number }>) =>
      finger.send("Input.dispatchTouchEvent", { type, touchPoints: touchPoints.map((at) => ({ ...at, y })) })
    const touches: Array<Promise<unknown>> = []
    for (let taps = 0; taps < 3; taps++) {
      // No finger keeps quite still.
      touches.push(touch("touchStart", { x }), touch("touchMove", { x: x + 2 }), touch("touchEnd"))
      await phone.waitForTimeout(120)
    }
    await Promise.all(touches)
    await permission.waitFor()
    await untilRead(phone)
    expect(await changed()).toBe(0)
  }
)

journey("a busy phone hears both of two quick taps in different places", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.goto(`${sandbox.app}/capture/event`)
  const time = phone.getByRole("button", { name: /^时间/ })
  await time.click()
  const placeOf = async (name: string) =>
    middleOf(await lowestAtRest(phone, phone.getByRole("button", { name })))
  const [hour, minutes] = [await placeOf("10点"), await placeOf("30分")]
  const tap = ({ x, y }: Pick<Place, "x" | "y">) => phone.touchscreen.tap(x, y)
  // The browser then tells of the second finger before it clicks for the first.
  const busy = phone.evaluate((busyMs) => {
    const end = performance.now() + busyMs
    while (performance.now() < end);
  }, SLOW_MS)
  await Promise.all([busy, tap(hour), tap(minutes)])
  await time.getByText("上午 10:30").waitFor()
})

journeyWithRealLists(
  "two taps on what opens a window turn no switch of it off",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await enter(phone, "消息", "给我看所有卡片")
    await press(phone, "发送")
    // On a phone of this height, the switch comes under the finger.
    phone.changeDisplay({ height: 600 })
    const openStep = () => phone.getByRole("button", { name: /^第 2 步/ }).click()
    await openStep()
    const close = async () => {
      await press(phone, "取消")
      await openStep()
    }
    const reminder = phone.getByRole("switch", { name: "提前 1 天提醒" })
    const add = phone.getByRole("button", { name: "加入日程" })
    // The window comes once the sheet has gone.
    if (!(await tapTwice(phone, add, reminder, close, 300))) return
    expect(await reminder.isChecked()).toBe(true)
    await decide(phone, reminder)
    expect(await reminder.isChecked()).toBe(false)
  }
)

journeyOnBoth("two taps on a button ask its question once", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  await openMe(phone)
  await phone.getByRole("button", { name: "退出登录" }).dblclick()
  await press(phone, "取消")
  expect(await phone.getByRole("alertdialog").count()).toBe(0)
})

journeyOnBoth(
  "the first tap on another tab counts while a message is being typed",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "会话")
    await phone.getByRole("textbox", { name: "消息" }).click()
    await openTab(phone, "工作台")
    const ticks = await consoleOf(sandbox).countFromNow("veskora.workbench.completeTask")
    await phone
      .getByRole("checkbox", { name: /^标记完成/ })
      .first()
      .click()
    await expect.poll(ticks).toBe(1)
  }
)

journeyOnAndroidAlone(
  "who turns to another tab as soon as she has chosen a case finds no keyboard there, which her next tap would only close",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "会话")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
    await phone.getByRole("tab", { name: "工具" }).click()
    await phone.waitForTimeout(500)
    expect(phone.screen.keyboard.field() === undefined).toBe(true)
  }
)

journeyWithRealListsOnBoth(
  "who goes back once too often is at the tabs, and ticks a to-do as soon as another page has closed",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "工作台")
    const toDo = phone.getByRole("checkbox", { name: /^标记完成/ }).first()
    const place = middleOf(await lowestAtRest(phone, toDo))
    await openMe(phone)
    await press(phone, "更多外观设置")
    const back = middleOf(await lowestAtRest(phone, phone.getByRole("button", { name: "返回上一级" })))
    for (let taps = 0; taps < 3; taps++) {
      await phone.touchscreen.tap(back.x, back.y)
      await phone.waitForTimeout(180)
    }
    await untilRead(phone)
    expect(await toDo.isVisible()).toBe(true)

    await phone.getByRole("button", { name: /^律助/ }).click()
    const close = middleOf(await lowestAtRest(phone, phone.getByRole("button", { name: "关闭律师助理" })))
    await phone.touchscreen.tap(close.x, close.y)
    await toDo.waitFor()
    await phone.touchscreen.tap(place.x, place.y)
    await phone.getByRole("checkbox", { name: /^撤销完成/ }).waitFor()

    // While she is elsewhere, another to-do comes to that place. She has not seen it yet when she is back.
    await openMe(phone)
    const news = phone.getByRole("checkbox", { name: "标记完成：交诉讼费" })
    const other = await (
      await Phone.pair(await consoleOf(sandbox).newPairingLink(sandbox.computers[0]!))
    ).connect()
    const toDoOfCase = {
      commandId: randomUUID(),
      projectId: "民间借贷-周砚秋",
      title: "交诉讼费",
      dueOn: "2026-03-02"
    }
    await other.call("veskora.workbench.createTask", toDoOfCase)
    // Long enough for the phone to hear of the new to-do.
    await phone.waitForTimeout(2500)
    other.close()
    await phone.touchscreen.tap(back.x, back.y)
    const lastMissedAt = await lastSeenUnchanged(phone, async () => !(await news.isVisible()))
    const { x, y } = middleOf((await news.boundingBox())!)
    await phone.touchscreen.tap(x, y)
    const isInTime = Date.now() - lastMissedAt < UNSEEN_MS
    await untilRead(phone)
    if (isInTime) expect(await news.isVisible()).toBe(true)
  }
)

journey(
  "who has swiped a to-do just a little presses at once what stands there then",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "工作台")
    const toDo = phone.getByRole("checkbox", { name: /^标记完成/ }).first()
    const { y } = middleOf(await lowestAtRest(phone, toDo))
    const ticks = await consoleOf(sandbox).countFromNow("veskora.workbench.completeTask")
    const x = phone.viewportSize()!.width - 40
    await swipeLeft(phone, { x, y }, 40)
    await phone.getByRole("button", { name: /^办结/ }).waitFor()
    await phone.touchscreen.tap(x, y)
    await expect.poll(ticks).toBe(1)
  }
)

journey(
  "a swipe on a hearing does not tick the to-do that was touched before",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 周砚秋/ }).click()
    const toDo = phone.getByRole("checkbox", { name: "标记完成：举证期限届满" })
    const hearing = phone.getByText("一审开庭", { exact: true }).nth(1)
    for (const [row, distance] of [
      [toDo, 20],
      [hearing, 250]
    ] as const) {
      const { y } = middleOf(await lowestAtRest(phone, row))
      await swipeLeft(phone, { x: 290, y }, distance)
    }
    // If the swipe had ticked the to-do, that would show by now.
    await untilRead(phone)
    expect(await toDo.isVisible()).toBe(true)
  }
)

journey(
  "a to-do is ticked by a long swipe, but by no mouse, by no two fingers, and by none that a call has ended",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "工作台")
    await phone.getByText(/^全部 \d+ 件$/).click()
    const ticks = await consoleOf(sandbox).countFromNow("veskora.workbench.completeTask")
    const middleOfToDo = async (title: string) =>
      middleOf(await lowestAtRest(phone, phone.getByRole("checkbox", { name: `标记完成：${title}` })))
    const from = { ...(await middleOfToDo("准备不起诉意见提纲")), x: 350 }
    const next = await middleOfToDo("起草离婚协议")
    const heading = middleOf(await lowestAtRest(phone, phone.getByRole("heading", { name: /^近期/ })))
    await swipeLeft(phone, from, 330, { other: next })
    await swipeLeft(phone, from, 330, { end: "touchCancel" })
    // At a computer with a touch screen she marks some text, from right to left.
    await phone.mouse.move(from.x, heading.y)
    await phone.mouse.down()
    await phone.mouse.move(20, heading.y, { steps: 10 })
    await phone.mouse.up()
    await untilRead(phone)
    expect(await ticks()).toBe(0)

    // On phones, the app hears only during the swipe on which row the finger came down.
    await phone.evaluate(() =>
      window.addEventListener(
        "touchstart",
        (event) => {
          if (!event.isTrusted) return
          event.stopImmediatePropagation()
          const { changedTouches, target, touches } = event
          const late = { bubbles: true, changedTouches: [...changedTouches], touches: [...touches] }
          let moves = 0
          window.addEventListener("touchmove", () => {
            moves += 1
            if (moves === 4) target?.dispatchEvent(new TouchEvent("touchstart", late))
          })
        },
        { capture: true }
      )
    )
    await swipeLeft(phone, from, 250)
    await expect.poll(ticks).toBe(1)
  }
)
