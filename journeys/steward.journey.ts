import type { Page } from "playwright-core"
import { expect } from "vitest"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import type { AnyPhone, Found } from "./kit/anyPhone.ts"
import { composingOn } from "./kit/composing.ts"
import { journeyOnAndroidAlone, journeyWithRealListsOnBoth } from "./kit/journey.ts"
import { spoken, spokenOnBoth } from "./kit/microphone.ts"
import { pairByHand, phonesAt, signInAndPair, signInAndPairOverRelay } from "./kit/pairing.ts"
import { openComputers, toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, enter, press, reads, UNSEEN_MS, untilRead } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"
import { Phone } from "./phone/phone.ts"

const FIELD = "跟律师助理说…"

const openSteward = async (page: AnyPhone) => {
  await toMainTabs(page)
  await page.getByRole("button", { name: /^律助/ }).click()
}

/** Waits until the phone shows that it is connected. The computer knows of the connection earlier. */
const isConnected = (page: AnyPhone) =>
  page.getByText(/^(?:电脑端暂未连接|电脑未在线)/).waitFor({ state: "detached" })

/** Cards in the conversation have fields of their own, and their own buttons. */
const send = (page: AnyPhone) =>
  page.getByRole("button", { name: "发送", exact: true, disabled: false }).last().click()

const ask = async (page: AnyPhone, text: string) => {
  await enter(page, FIELD, text)
  await send(page)
}

spokenOnBoth("a lawyer answers her steward, decides, takes back and asks", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await openSteward(phone)

  await phone.getByRole("radio", { name: /^.*不低于八成/ }).click()
  await phone.getByText("已作答：不低于八成").first().waitFor()
  // One press sends what was written, although the field loses the focus by it.
  await phone.getByRole("textbox", { name: "例如 2026-12-20" }).fill("12 月 20 日")
  await decide(phone, phone.getByRole("button", { name: "发送", exact: true, disabled: false }).last())
  await phone.getByText("已作答：12 月 20 日").first().waitFor()
  // What is decided can be taken back, and then waits anew.
  await decide(phone, "写入档案")
  await decide(phone, "撤销：从借条里读出四项要素")
  await phone.getByRole("button", { name: "写入档案", exact: true }).waitFor()
  // The way back closes the choice of a time, and not the steward.
  await decide(phone, phone.getByRole("button", { name: "稍后", exact: true }).first())
  await phone.getByRole("button", { name: "取消", exact: true }).waitFor()
  await phone.keyboard.press("Escape")
  await phone.getByRole("button", { name: "取消", exact: true }).waitFor({ state: "detached" })

  // She cannot write more than can be sent, and is told so, also when a text takes the place of another.
  for (const sign of ["短", "长"]) {
    await enter(phone, FIELD, sign.repeat(4000))
    await phone.getByText(/^这里最多写 4000 字/).waitFor()
    await press(phone, "好")
  }
  await phone.getByRole("textbox", { name: FIELD }).click()
  await phone.keyboard.type("完了")
  const written = () => phone.getByRole("textbox", { name: FIELD }).innerText()
  await expect.poll(async () => (await written()).length).toBe(4000)
  await ask(phone, "接下来怎么办")
  await phone.getByRole("radio", { name: /先申请保全/ }).click()
  await phone.getByText("好的，我来办：").waitFor()

  // What is spoken is written down, to be read before it is sent, although the connection breaks and the computer is busy.
  await consoleOf(sandbox).say(sandbox.computers[0]!, "查一下举证期限")
  const transcribing = { call: "veskora.voice.transcribe", times: 1 } as const
  await consoleOf(sandbox).breakComputer(
    sandbox.computers[0]!,
    { ...transcribing, as: "drop-before" },
    { ...transcribing, as: "refuse", details: { reason: "busy" } }
  )
  await press(phone, "语音输入")
  await reads(phone, "正在听 00:01")
  await press(phone, "完成转写")
  await expect.poll(written).toBe("查一下举证期限")
  await send(phone)
  await phone.getByText("好的，我来办：查一下举证期限").waitFor()
  // The way back also ends the dictation, and nothing that was said is lost.
  await consoleOf(sandbox).say(sandbox.computers[0]!, "再查送达地址")
  await press(phone, "语音输入")
  await reads(phone, "正在听 00:01")
  await phone.keyboard.press("Escape")
  await expect.poll(written).toBe("再查送达地址")
  await send(phone)
  await phone.getByText("好的，我来办：再查送达地址").waitFor()
  // What was spoken also comes behind a text that has filled the field meanwhile, and stays when she goes on there.
  await consoleOf(sandbox).say(sandbox.computers[0]!, "三天内回复")
  await press(phone, "语音输入")
  await reads(phone, "正在听 00:01")
  await enter(phone, FIELD, "长".repeat(4000))
  await press(phone, "好")
  await press(phone, "完成转写")
  await expect.poll(async () => (await written()).length).toBe(4006)
  await phone.keyboard.press("Backspace")
  await expect.poll(async () => (await written()).length).toBe(4005)
  await enter(phone, FIELD, "")

  // A file goes along, and what is written for later stays.
  await press(phone, "添加附件或指令")
  const choosing = phone.waitForEvent("filechooser")
  await phone.getByRole("menuitem", { name: "选文件 / 导入资料" }).click()
  await (
    await choosing
  ).setFiles({
    name: "传票[送达].txt",
    mimeType: "text/plain",
    buffer: Buffer.from("十二月二十九日开庭")
  })
  await phone.getByRole("button", { name: "移除附件 传票[送达].txt" }).waitFor()
  await send(phone)
  await phone.getByText("收到《传票[送达].txt》，我先整理要点。").waitFor()
  await phone.getByRole("button", { name: "移除附件 传票[送达].txt" }).waitFor({ state: "detached" })
  await enter(phone, FIELD, "明天再问期限")
  await untilKept(phone)
  await phone.goto(sandbox.app)
  await openSteward(phone)
  await expect.poll(() => phone.getByRole("textbox", { name: FIELD }).innerText()).toBe("明天再问期限")
})

/** "查一下举证期限" comes into the field a second and a half later. */
const dictateToSteward = async (phone: AnyPhone, sandbox: SandboxReady) => {
  const office = sandbox.computers[0]!
  await signInAndPair(phone, sandbox)
  await openSteward(phone)
  await consoleOf(sandbox).say(office, "查一下举证期限")
  const slowly = { call: "veskora.voice.transcribe", as: "slow", delayMs: 1500, times: 1 } as const
  await consoleOf(sandbox).breakComputer(office, slowly)
  await press(phone, "语音输入")
  await reads(phone, "正在听 00:01")
  await press(phone, "完成转写")
}

spokenOnBoth(
  "whoever writes on in the midst of a question stays there when spoken words come in",
  async ({ phone, sandbox }) => {
    await dictateToSteward(phone, sandbox)
    await enter(phone, FIELD, "看第条")
    await phone.keyboard.press("ArrowLeft")
    const field = phone.getByRole("textbox", { name: FIELD })
    await expect.poll(() => field.innerText()).toBe("看第条 查一下举证期限")
    for (const letter of "十七") await phone.keyboard.type(letter)
    await expect.poll(() => field.innerText()).toBe("看第十七条 查一下举证期限")
    // Undo takes back what she has typed since. On Android, nothing could bring back the spoken words.
    if (!(phone instanceof Phone)) return
    for (let presses = 0; presses < 6; presses++) {
      await phone.waitForTimeout(200)
      await phone.keyboard.undo()
    }
    expect(await field.innerText()).toBe("看第条 查一下举证期限")
  }
)

spoken("what was spoken stands behind the word that she is composing by then", async ({ phone, sandbox }) => {
  await dictateToSteward(phone, sandbox)
  const field = phone.getByRole("textbox", { name: FIELD })
  await field.click()
  // The blanks at both ends are hers, too.
  await phone.keyboard.insertText("\nOK ")
  await phone.keyboard.press("ArrowLeft")
  const { choose, spell } = await composingOn(phone)
  await spell("hai")
  await phone.getByText("正在转写", { exact: false }).waitFor({ state: "detached" })
  await spell("you")
  await choose("还有")
  await expect.poll(() => field.innerText()).toMatch(/^\s*OK还有 查一下举证期限$/)
})

/** How often the page changes within half a second by itself. */
const changesOn = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    let changes = 0
    const observer = new MutationObserver((seen) => (changes += seen.length))
    observer.observe(document.body, { attributes: true, subtree: true })
    await new Promise((resolve) => setTimeout(resolve, 500))
    observer.disconnect()
    return changes
  })

/** The dot of a steward at work pulses, except behind another screen. */
const pulsesWhereSeen = async (page: Page) => {
  await expect.poll(() => changesOn(page)).toBeGreaterThan(10)
  await press(page, "我的")
  await expect.poll(() => changesOn(page)).toBe(0)
  await press(page, "返回上一级")
  await expect.poll(() => changesOn(page)).toBeGreaterThan(10)
}

spokenOnBoth(
  "what is decided and asked on the way is done when the computer is back",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    await signInAndPairOverRelay(phone, sandbox)
    await openSteward(phone)
    const retry = phone.getByRole("button", { name: "重试", exact: true }).last()
    await retry.waitFor()
    // The program that works while the computer sleeps is stopped, too.
    await consoleOf(sandbox).switchOn(computer!, "sleeping-part-stopped")
    await consoleOf(sandbox).setAwake(computer!, false)
    await phone.getByText(/^电脑未在线/).waitFor()
    await retry.click()
    await phone.getByText("等电脑上线后执行").waitFor()
    await ask(phone, "今天有什么要紧的")
    await reads(phone, "已保存，电脑上线后自动发给助理")
    await untilKept(phone)

    // After a new start, the decision and the question are still there, and neither is called stopped or forgotten.
    await phone.goto(sandbox.app)
    if (!(phone instanceof Phone)) await pulsesWhereSeen(phone as Page)
    await openSteward(phone)
    await reads(phone, "电脑上线后发送")
    await phone.getByText("等电脑上线后执行").waitFor()
    await consoleOf(sandbox).switchOn(computer!)
    await consoleOf(sandbox).setAwake(computer!, true)
    await phone.getByRole("button", { name: "撤销：生成代理词的 Word 文件" }).waitFor()
    await phone.getByText("今天的四件事").waitFor()
    expect(await phone.getByText("今天有什么要紧的").count()).toBe(1)
  }
)

spokenOnBoth("what is asked without a network goes out with the network", async ({ phone, sandbox }) => {
  await signInAndPairOverRelay(phone, sandbox)
  await openSteward(phone)
  await phone.getByText("替你操作电脑").waitFor()
  await phone.context().setOffline(true)
  await phone.getByText(/^当前处于离线状态 · 显示上次同步内容/).waitFor()
  await ask(phone, "今天开庭要带什么")
  await reads(phone, "已保存，联网后自动发给助理")
  await reads(phone, "联网后发送")
  await phone.context().setOffline(false)
  await phone.getByText(/^(?:联网|电脑上线)后发送$/).waitFor({ state: "detached" })
  await phone.getByText("今天的四件事").last().waitFor()
  expect(await phone.getByText("今天开庭要带什么", { exact: true }).count()).toBe(1)
})

spokenOnBoth("a question about a case goes to the computer that has the case", async ({ phone, sandbox }) => {
  const [office, home] = sandbox.computers
  await signInAndPair(phone, sandbox, office)
  await openComputers(phone)
  await press(phone, "添加电脑")
  await press(phone, "手动输入地址")
  await pairByHand(phone, await consoleOf(sandbox).newPairingLink(home!))
  const connected = phone.getByText("直连 · 未加密 · 已连接")
  await connected.nth(1).waitFor()
  /**
   * Opens the steward only once that many computers are connected: after two seconds, it would show any that has answered.
   */
  const openStewardOf = async (count: number) => {
    await phone.goto(sandbox.app)
    await openComputers(phone)
    await connected.nth(count - 1).waitFor()
    await openSteward(phone)
  }

  const place = new URLSearchParams({
    environmentId: home!.environmentId,
    projectId: "物业-梧桐里",
    projectTitle: "梧桐里业主与物业服务合同"
  })
  await phone.goto(new URL(`/steward?${place}`, sandbox.app).href)
  await phone.getByRole("heading", { name: "梧桐里业主与物业服务合同" }).waitFor()
  await expect.poll(() => phonesAt(sandbox, home!)).toBe(1)
  await isConnected(phone)
  await ask(phone, "电梯修好了吗")
  await phone.getByText(/^关于「梧桐里业主与物业服务合同」/).waitFor()

  await openStewardOf(2)
  await phone.getByText("收到《传票[送达].txt》，我先整理要点。").waitFor()
  expect(await phone.getByText("电梯修好了吗").count()).toBe(0)

  // The steward of the computer that is awake is shown first.
  await consoleOf(sandbox).setAwake(office!, false)
  await openStewardOf(1)
  await phone.getByText("电梯修好了吗").first().waitFor()
  await consoleOf(sandbox).setAwake(office!, true)
})

spokenOnBoth(
  "what is begun about a case stays with it while she looks elsewhere",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const title = "林知夏与栎岸餐饮劳动争议"
    await signInAndPair(phone, sandbox)
    const openStewardOfCase = async () => {
      const place = {
        environmentId: computer!.environmentId,
        projectId: "劳动争议-林知夏",
        projectTitle: title
      }
      await phone.goto(new URL(`/steward?${new URLSearchParams(place)}`, sandbox.app).href)
      await phone.getByRole("heading", { name: title }).waitFor()
      await isConnected(phone)
    }
    const written = () => phone.getByRole("textbox", { name: FIELD }).innerText()
    await openStewardOfCase()
    await ask(phone, "所有要紧的事")
    const schedule = phone.getByRole("button", { name: /，看日程$/ }).last()
    await schedule.waitFor()
    // The steward's offer may be about another client.
    await reads(phone, `点选后归入「${title}」`)

    await enter(phone, FIELD, "开庭前提醒我")
    await schedule.click()
    await phone.getByText("本周日程与待办").waitFor()
    await phone.getByRole("button", { name: "回到对话输入给律师助理" }).getByText("开庭前提醒我").waitFor()
    await phone.getByRole("tab", { name: "对话", exact: true }).click()
    await phone.getByRole("heading", { name: title }).waitFor()
    expect(await written()).toBe("开庭前提醒我")

    // A card may be about another case, and leads away from the question.
    await phone
      .getByRole("button", { name: /，看日程$/ })
      .last()
      .click()
    await decide(phone, phone.getByRole("button", { name: /^去确认：/ }).first())
    await reads(phone, `没发出的话在「${title}」的对话里`)
    await openStewardOfCase()
    await expect.poll(written).toBe("开庭前提醒我")
    const answers = phone.getByText(/^好的，我来办/)
    const before = await answers.count()
    await send(phone)
    const told = async () => (await consoleOf(sandbox).toldLast("veskora.assistant.sendPrompt")) as object
    await expect.poll(told).toMatchObject({ text: "开庭前提醒我", projectId: "劳动争议-林知夏" })
    // Until the steward has answered, the button with the microphone stops the answer.
    await expect.poll(() => answers.count()).toBeGreaterThan(before)

    await consoleOf(sandbox).say(computer!, "查一下举证期限")
    const speakAndLeaveCase = async () => {
      await press(phone, "语音输入")
      await reads(phone, "正在听 00:01")
      await press(phone, "切回全局")
    }
    await speakAndLeaveCase()
    await press(phone, "完成转写")
    await phone.getByRole("heading", { name: title }).waitFor()
    await expect.poll(written).toBe("查一下举证期限")
    // While she writes something else, nothing takes its place.
    await enter(phone, FIELD, "")
    await speakAndLeaveCase()
    await enter(phone, FIELD, "另一件事")
    await press(phone, "完成转写")
    await reads(phone, `听写的话在「${title}」的对话里`)
    expect(await written()).toBe("另一件事")
    await untilKept(phone)
    await openStewardOfCase()
    await expect.poll(written).toBe("查一下举证期限")

    // Nothing changes below a document that she has opened before the computer has written down what she said.
    const late = { call: "veskora.voice.transcribe", as: "slow", delayMs: 4000, times: 1 } as const
    await consoleOf(sandbox).breakComputer(computer!, late)
    await enter(phone, FIELD, "")
    await speakAndLeaveCase()
    await press(phone, "完成转写")
    await phone.getByRole("tab", { name: "文书", exact: true }).click()
    await phone.getByRole("button", { name: "收案材料目录，已入卷" }).click()
    await phone.getByText("电脑正在转写文字…").waitFor({ state: "detached" })
    // She is told where the words are once the document no longer hides that.
    const note = phone.getByText(`听写的话在「${title}」的对话里`, { exact: true })
    expect(await note.count()).toBe(0)
    await phone.keyboard.press("Escape")
    await note.waitFor()
    await phone.getByRole("radio", { name: "收案归档" }).waitFor()
  }
)

/** Begins a text to the steward about a client's case. */
const writeAboutCase = async (phone: AnyPhone, sandbox: SandboxReady, hasRealKeys = false) => {
  const place = new URLSearchParams({
    environmentId: sandbox.computers[0]!.environmentId,
    projectId: "劳动争议-林知夏",
    projectTitle: "林知夏与栎岸餐饮劳动争议"
  })
  await phone.goto(new URL(`/steward?${place}`, sandbox.app).href)
  if (phone instanceof Phone) phone.screen.keyboard.hasRealKeys = hasRealKeys
  await isConnected(phone)
  await enter(phone, FIELD, "她最低要八万")
  return phone.getByRole("textbox", { name: FIELD })
}

spoken(
  "a finger on its way to the microphone right after a new start does not send what she had half-written",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await writeAboutCase(phone, sandbox)
    await untilKept(phone)
    // A slow disk gives what she has written only once the screen is there.
    await phone.addInitScript(() => {
      const { getFileHandle } = FileSystemDirectoryHandle.prototype
      const asked = new Promise((resolve) => addEventListener("giveDrafts", resolve))
      FileSystemDirectoryHandle.prototype.getFileHandle = async function (name, options) {
        if (name === "drafts.json") await asked
        return getFileHandle.call(this, name, options)
      }
    })
    const sent = await consoleOf(sandbox).countFromNow("veskora.assistant.sendPrompt")
    const sendButton = phone.getByRole("button", { name: "发送", exact: true }).last()
    const finger = await phone.context().newCDPSession(phone)
    for (const isDownBefore of [true, false]) {
      await phone.reload()
      const { height, width, x, y } = (await phone.getByRole("button", { name: "语音输入" }).boundingBox())!
      const comeDown = () =>
        finger.send("Input.dispatchTouchEvent", {
          type: "touchStart",
          touchPoints: [{ x: x + width / 2, y: y + height / 2 }]
        })
      if (isDownBefore) await comeDown()
      const givenAt = Date.now()
      await phone.evaluate(() => void dispatchEvent(new Event("giveDrafts")))
      while (!(await sendButton.isVisible())) await phone.waitForTimeout(10)
      if (!isDownBefore) await comeDown()
      // On a busy machine, the finger may come so late that it means what is there by then.
      const isInTime = isDownBefore || Date.now() - givenAt < UNSEEN_MS
      await finger.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] })
      await untilRead(phone)
      if (isInTime) expect(await sent()).toBe(0)
    }
    if ((await sent()) === 0) await sendButton.click()
    await expect.poll(sent).toBe(1)
  }
)

spoken("dictated words that come in have no card dismissed that they move", async ({ phone, sandbox }) => {
  const [computer] = sandbox.computers
  const { breakComputer, countFromNow, say } = consoleOf(sandbox)
  await signInAndPair(phone, sandbox)
  await openSteward(phone)
  const dismiss = phone.getByRole("button", { name: "不用", exact: true }).last()
  await dismiss.waitFor()
  await say(computer!, "查一下举证期限。".repeat(10))
  await press(phone, "语音输入")
  await reads(phone, "正在听 00:01")
  await breakComputer(computer!, { call: "veskora.voice.transcribe", as: "slow", delayMs: 2000, times: 1 })
  await press(phone, "完成转写")
  await untilRead(phone)
  const decisions = await countFromNow("veskora.assistant.decide")
  const before = (await dismiss.boundingBox())!
  let place = before
  let lastMissedAt = Date.now()
  while (place.y === before.y) {
    lastMissedAt = Date.now()
    await phone.waitForTimeout(10)
    place = (await dismiss.boundingBox())!
  }
  await phone.touchscreen.tap(place.x + place.width / 2, place.y + place.height / 2)
  const isInTime = Date.now() - lastMissedAt < UNSEEN_MS
  await untilRead(phone)
  // The field grows, and the line above it goes. Seen only after both, the button has hardly moved, and means the same.
  if (isInTime && before.y - place.y > 30) expect(await decisions()).toBe(0)
})

/** Turns to all cases. The button for it may be far above, and takes no press before she can have seen it. */
const leaveCase = async (phone: Page) => {
  const button = phone.getByRole("button", { name: "切回全局" })
  await button.scrollIntoViewIfNeeded()
  await decide(phone, button)
}

spoken("undo brings nothing from one case into another conversation", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  const field = await writeAboutCase(phone, sandbox)
  await leaveCase(phone)
  await expect.poll(() => field.innerText()).not.toContain("八万")
  await phone.getByRole("textbox", { name: FIELD }).press("Control+z")
  expect(await field.innerText()).not.toContain("八万")

  // The phone's keyboard, which covers the foot of the page, stays open for the next field.
  await writeAboutCase(phone, sandbox)
  await phone.evaluate(() => {
    Object.defineProperty(visualViewport, "height", { value: innerHeight - 300 })
    visualViewport!.dispatchEvent(new Event("resize"))
  })
  await leaveCase(phone)
  await expect.poll(() => field.innerText()).not.toContain("八万")
  await phone.waitForTimeout(200)
  await phone.keyboard.type("今天开庭吗")
  await expect.poll(() => field.innerText()).toBe("今天开庭吗")
})

journeyOnAndroidAlone(
  "a key that is pressed as she leaves a case brings nothing from there, and she can write on",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    const field = await writeAboutCase(phone, sandbox)
    await press(phone, "切回全局")
    await phone.keyboard.press("Backspace")
    await phone.waitForTimeout(200)
    await phone.keyboard.type("今天开庭吗")
    await expect.poll(() => field.innerText()).toBe("今天开庭吗")
    await untilKept(phone)

    // She can also write on with real keys, beside which no keyboard is on the screen.
    await writeAboutCase(phone, sandbox, true)
    await press(phone, "切回全局")
    await phone.waitForTimeout(200)
    await phone.keyboard.type("，几点")
    await expect.poll(() => field.innerText()).toBe("今天开庭吗，几点")
    await untilKept(phone)

    // A busy phone hears of both presses at once. The text is still about the case.
    await writeAboutCase(phone, sandbox)
    const sendButton = phone.getByRole("button", { name: "发送" }).last()
    await phone.getByRole("button", { name: "切回全局" }).clickBoth(sendButton)
    await expect
      .poll(() => consoleOf(sandbox).toldLast("veskora.assistant.sendPrompt"))
      .toMatchObject({ text: "她最低要八万", projectId: "劳动争议-林知夏" })

    // An answer that she chooses is about the case, too, as it says below the options.
    await writeAboutCase(phone, sandbox)
    await ask(phone, "怎么办")
    await reads(phone, "点选后归入「林知夏与栎岸餐饮劳动争议」")
    // The steward takes the answer once it has finished its own.
    await phone.getByRole("button", { name: "语音输入" }).waitFor()
    const option = phone.getByRole("radio", { name: "先催借条原件" }).last()
    await phone.getByRole("button", { name: "切回全局" }).clickBoth(option)
    // Chosen below an earlier message, the answer repeats its question.
    await expect
      .poll(() => consoleOf(sandbox).toldLast("veskora.assistant.sendPrompt"))
      .toMatchObject({ text: expect.stringMatching(/先催借条原件$/), projectId: "劳动争议-林知夏" })
  }
)

spokenOnBoth(
  "the steward stops listening when a case opens over it, and a note for that client is recorded",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openSteward(phone)
    await phone.getByText("替你操作电脑").first().waitFor()
    await consoleOf(sandbox).say(sandbox.computers[0]!, "查一下举证期限")
    await press(phone, "语音输入")
    await reads(phone, "正在听 00:01")
    await phone
      .getByRole("button", { name: /^案件：/ })
      .last()
      .click()
    await reads(phone, "听写的话在律师助理的对话里")
    await press(phone, "新建")
    await phone.getByRole("menuitem", { name: "记一笔" }).click()
    await reads(phone, "00:01")
    await press(phone, "停下")
    await phone.getByText(/^记下了/).waitFor()
    await phone.goBack()
    await expect.poll(() => phone.getByRole("textbox", { name: FIELD }).innerText()).toBe("查一下举证期限")
  }
)

spokenOnBoth(
  "what the steward got just before the connection broke is asked once, also by who sends it again",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openSteward(phone)
    await phone.getByText("替你操作电脑").first().waitFor()
    const answer = phone.getByText("好的，我来办：查一下送达地址")
    const answeredBefore = await answer.count()
    await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, {
      call: "veskora.assistant.sendPrompt",
      as: "drop-after",
      times: 1
    })
    await ask(phone, "查一下送达地址")
    await reads(phone, "电脑没有回答，可能已经办好了。过一会儿如果还没有办好，请再试一次。")
    await press(phone, "好")
    // The answer comes after all. Until it is complete, the button beside her question stops it.
    await expect.poll(() => answer.count()).toBeGreaterThan(answeredBefore)
    await send(phone)
    await expect.poll(() => phone.getByRole("textbox", { name: FIELD }).innerText()).not.toContain("送达地址")
    // A second answer would be there by now.
    await phone.waitForTimeout(3000)
    expect(await answer.count()).toBe(answeredBefore + 1)

    // What she has asked herself, she may stop as soon as it shows, here after longer than a double tap takes.
    const slowly = { call: "veskora.assistant.snapshot", as: "slow", delayMs: 700 } as const
    await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, slowly)
    await ask(phone, "查一下证据目录")
    await press(phone, "停止生成")
    await reads(phone, "已停止生成")
    await consoleOf(sandbox).breakComputer(sandbox.computers[0]!)
  }
)

spokenOnBoth(
  "a steward that cannot say how things stand does not pass for the present one",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const failing = { call: "veskora.assistant.snapshot", as: "refuse" } as const
    await consoleOf(sandbox).breakComputer(computer!, failing)
    // Otherwise the phone would show what the computer published before.
    await consoleOf(sandbox).breakMailbox({ call: "/v1/mobile-sync/records", as: "html" })
    await signInAndPair(phone, sandbox)
    await phone.goto(new URL("/steward", sandbox.app).href)
    await reads(phone, "电脑已连接，但没有取到律师助理的内容。")
    await consoleOf(sandbox).breakComputer(computer!)
    await press(phone, "重试")
    await phone.getByText("替你操作电脑").first().waitFor()

    await consoleOf(sandbox).breakComputer(computer!, failing)
    await phone.getByRole("tab", { name: "任务", exact: true }).click()
    await phone.getByText(/^没有取到最新内容/).waitFor()
    await consoleOf(sandbox).breakComputer(computer!)
    await press(phone, "重试")
    await phone.getByText(/^没有取到最新内容/).waitFor({ state: "detached" })
  }
)

journeyWithRealListsOnBoth(
  "what only the conversation confirms is in view there",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    await signInAndPairOverRelay(phone, sandbox)
    await openSteward(phone)
    const isInView = async (found: Found) => {
      await found.waitFor()
      // A list that has just been shown may still be on its way to another place.
      await phone.waitForTimeout(1000)
      await expect.poll(async () => (await found.boundingBox())?.y ?? -1).toBeGreaterThan(0)
      expect((await found.boundingBox())!.y).toBeLessThan(750)
    }
    await phone.getByRole("tab", { name: "今天", exact: true }).click()
    await decide(phone, "去确认：一审开庭延后")
    await isInView(phone.getByRole("button", { name: "仍然改期", exact: true }))

    // What she asks for on another page is at the end, far below that card.
    await phone.getByRole("tab", { name: "今天", exact: true }).click()
    await press(phone, "打开助理中心")
    await press(phone, "现在盘一遍在办案")
    await isInView(phone.getByText("许青棠案的出庭材料已经备齐").last())
    // All that still waits begins with the steward's questions, far above.
    await phone.getByRole("tab", { name: "今天", exact: true }).click()
    await decide(phone, phone.getByRole("button", { name: /^还有 \d+ 项待处理/ }))
    await isInView(phone.getByRole("radio", { name: /不低于八成/ }))

    // Another phone has the computer, which is not away.
    await consoleOf(sandbox).letGo(computer!, "mobile_replaced")
    await phone.getByText(/^这台电脑正在被另一部手机使用/).waitFor()
    await press(phone, "切换")
    await phone.getByText(/^这台电脑正在被另一部手机使用/).waitFor({ state: "detached" })
  }
)
