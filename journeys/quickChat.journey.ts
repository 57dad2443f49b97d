import { exampleBlock } from "@quarnix/shared/blockExamples"
import type { Page } from "playwright-core"
import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journey, journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { answerAtComputer, signInAndPair, signInAndPairOverRelay } from "./kit/pairing.ts"
import { photographOf } from "./kit/photograph.ts"
import { openMe, openTab, toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { askForCode, isSignedIn, register, signIn, signInAlone, signOut } from "./kit/signingIn.ts"
import { decide, downloaded, enter, press, reads, untilRead } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const ASK = "POST /v1/chat/completions"

const openQuickly = (phone: AnyPhone) => phone.getByRole("tab", { name: "会话" }).click()

const openPhotographs = async (phone: AnyPhone) => {
  await press(phone, "添加附件")
  const choosing = phone.waitForEvent("filechooser")
  await press(phone, "照片")
  return choosing
}

const addPhotograph = async (phone: AnyPhone) => {
  await (await openPhotographs(phone)).setFiles(photographOf("借条"))
  await phone.getByText(/^已识别 \d+ 字$/).waitFor()
}

journeyOnBoth(
  "a question is answered without any computer, and what came of it stays",
  async ({ phone, sandbox }) => {
    await signInAlone(phone, sandbox)
    await openQuickly(phone)

    // The photograph itself is not sent, only the text that was read in it.
    await addPhotograph(phone)
    await enter(phone, "消息", "第577条怎么说")
    await press(phone, "发送")
    await phone.getByRole("button", { name: /^已取到条文/ }).waitFor()
    await phone.getByText(/继续履行、采取补救措施或者赔偿损失等违约责任/).waitFor()

    await press(phone, "分享消息")
    const word = await downloaded(phone, "导出 Word")
    expect(word.name).toMatch(/\.docx$/)

    // An answer that is stopped keeps the text so far.
    await enter(phone, "消息", "慢慢说")
    await press(phone, "发送")
    await phone.getByText(/^双方的权利义务/).waitFor()
    await decide(phone, "停止本轮")
    await reads(phone, "本轮已停止，已保留已生成的内容。")

    // The app is ended in the middle of an answer.
    await enter(phone, "消息", "再慢慢说一遍")
    await decide(phone, "发送")
    await phone
      .getByText(/^双方的权利义务/)
      .nth(1)
      .waitFor()
    // The answer so far is saved twice a second.
    await phone.waitForTimeout(800)
    await phone.goto(`${sandbox.app}/quick`)
    await phone.getByRole("button", { name: /第577条怎么说/ }).click()
    await reads(phone, "再慢慢说一遍")
    // Neither of the two answers looks as if it were complete.
    await phone.getByText("本轮已停止，已保留已生成的内容。").nth(1).waitFor()
    // If the question were asked again by itself, that would have happened by now.
    await phone.waitForTimeout(1000)
    expect(await phone.getByText("再慢慢说一遍", { exact: true }).count()).toBe(1)
  }
)

journeyOnBoth(
  "what is written into the midst of a question is asked as it was written",
  async ({ phone, sandbox }) => {
    await signInAlone(phone, sandbox)
    await openQuickly(phone)
    await enter(phone, "消息", "对照  改写")
    for (const _ of " 改写") await phone.keyboard.press("ArrowLeft")
    for (const letter of "@合同.docx") await phone.keyboard.type(letter)
    await press(phone, "发送")
    await phone.getByText("对照 @合同.docx 改写", { exact: true }).first().waitFor()
  }
)

journeyOnBoth(
  "a question that fails says why, and is repeated with one touch",
  async ({ phone, sandbox }) => {
    await signInAlone(phone, sandbox)
    await openQuickly(phone)
    await enter(phone, "消息", "失败一次")
    await press(phone, "发送")
    const retry = phone.getByRole("button", { name: "重试" })
    await retry.waitFor()
    // The question is the conversation's title, too. On a phone, the list draws its rows a moment after the screen.
    const shown = () => phone.getByText("失败一次", { exact: true }).count()
    await expect.poll(shown).toBe(2)
    const asked = await consoleOf(sandbox).countFromNow(ASK)
    await retry.click()
    await expect.poll(asked).toBe(1)
    await retry.waitFor()
    expect(await shown()).toBe(2)
  }
)

journeyOnAndroidAlone("the keyboard stays until the question is asked", async ({ phone, sandbox }) => {
  const isOpen = () => phone.screen.keyboard.field() !== undefined
  await signInAlone(phone, sandbox)
  await openQuickly(phone)
  for (const question of ["诉讼时效多久", "从哪天起算"]) {
    await enter(phone, "消息", question)
    // The keyboard gives way to the list of models, and comes back.
    await phone.getByRole("button", { name: /^选择模型/ }).click()
    await phone.getByRole("radio").first().click()
    await expect.poll(isOpen).toBe(true)
    // The keyboard closes, to make room for the answer.
    await press(phone, "发送")
    await phone.getByText(`关于「${question}」`).waitFor()
    expect(isOpen()).toBe(false)
  }
})

journey("a way back counts also if its page is only drawn under the mouse", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  const code = Promise.withResolvers<void>()
  await phone.route(/\/QuickChatRouteScreen/, async (route) => {
    await code.promise
    await route.continue()
  })
  await openQuickly(phone)
  await enter(phone, "消息", "诉讼时效是几年")
  await press(phone, "发送")
  await phone.getByRole("button", { name: "返回上一级" }).hover()
  await phone.mouse.down()
  code.resolve()
  await phone.getByRole("button", { name: "会话设置" }).waitFor()
  await phone.mouse.up()
  await phone.getByRole("tab", { name: "会话" }).waitFor()
})

journeyOnBoth("no way back leads to a deleted conversation", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  await openQuickly(phone)
  await enter(phone, "消息", "慢慢说")
  await press(phone, "发送")
  await phone.getByText(/^双方的权利义务/).waitFor()
  await press(phone, "会话设置")
  await press(phone, "删除")
  await phone.getByRole("alertdialog").getByRole("button", { name: "删除" }).click()
  await reads(phone, "还没有对话")
  await press(phone, "返回上一级")
  await phone.getByRole("tab", { name: "会话" }).waitFor()
})

journeyOnAndroidAlone(
  "whoever writes in the midst of a question stays there while one after another is put below it",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { pressAt, shown } = consoleOf(sandbox)
    await signInAndPairOverRelay(phone, sandbox)
    for (const [asked, halfWritten] of [
      ["诉讼时效多久", "从哪天起算"],
      ["上诉期多久", "谁来送达"]
    ] as const) {
      await openTab(phone, "会话")
      await enter(phone, "消息", asked)
      await press(phone, "发送")
      await phone.getByText(`关于「${asked}」`).waitFor()
      await enter(phone, "消息", halfWritten)
      await expect.poll(async () => (await shown(computer!)).opened.join()).toContain(asked)
    }
    await openTab(phone, "会话")
    await enter(phone, "消息", "看第条")
    await phone.keyboard.press("ArrowLeft")
    // What was half-written in a conversation is put here when a computer deletes it.
    for (const _ of ["谁来送达", "从哪天起算"]) {
      await pressAt(computer!, "quick-delete")
      await phone.leaveFor(1000)
      await reads(phone, "这段对话已在电脑上删除")
      await press(phone, "知道了")
    }
    for (const letter of "十七") await phone.keyboard.type(letter)
    const written = () => phone.getByRole("textbox", { name: "消息" }).innerText()
    await expect.poll(written).toBe("看第十七条 谁来送达 从哪天起算")
  }
)

journey("what the lawyer opens right after a question stays open", async ({ phone, sandbox }) => {
  const askAndOpen = async (question: string, next: string) => {
    await phone.getByRole("tab", { name: "会话", exact: true }).click()
    await enter(phone, "消息", question)
    await phone.getByRole("button", { name: "发送", exact: true, disabled: false }).waitFor()
    // Both at once, or a quick phone would show the conversation before the second press.
    await phone.evaluate(
      (labels) => {
        for (const label of labels)
          document
            .querySelector<HTMLElement>(`[role=tab][aria-label="${label}"], button[aria-label^="${label}"]`)
            ?.click()
      },
      ["发送", next]
    )
  }
  await signInAndPair(phone, sandbox)
  await toMainTabs(phone)
  await askAndOpen("诉讼时效多久", "案件")
  const cases = phone.getByRole("button", { name: /^打开案件 沈采薇/ })
  await cases.waitFor()
  await phone.waitForTimeout(2000)
  expect(await cases.isVisible()).toBe(true)

  await phone.setViewportSize({ width: 1180, height: 820 })
  await askAndOpen("上诉期多久", "利息能主张到哪里")
  await phone.getByRole("heading", { name: "利息能主张到哪里" }).waitFor()
  await phone.waitForTimeout(2000)
  await phone.getByRole("heading", { name: "利息能主张到哪里" }).waitFor({ timeout: 1000 })
  await phone.getByRole("button", { name: /^上诉期多久/ }).waitFor()
})

journey("what a broken answer asked is gone once the new answer is there", async ({ phone, sandbox }) => {
  // The connection is lost right after the question. The question to the model comes through again afterwards.
  const asks = { choices: [{ delta: { content: `${exampleBlock("choice")}\n\n以上` } }] }
  await phone.route(
    "**/v1/chat/completions",
    (route) => route.fulfill({ contentType: "text/event-stream", body: `data: ${JSON.stringify(asks)}\n\n` }),
    { times: 1 }
  )
  await signInAlone(phone, sandbox)
  await openQuickly(phone)
  await enter(phone, "消息", "怎么主张")
  await press(phone, "发送")
  const question = phone.getByRole("radio", { name: /^违法解除赔偿金/ })
  await question.waitFor()
  await press(phone, "重试")
  await phone.getByText(/^关于「怎么主张」/).waitFor()
  await phone.getByRole("button", { name: "分享消息" }).waitFor()
  expect(await question.count()).toBe(0)
})

journey(
  "a path in an answer that came without a computer offers no file to share",
  async ({ phone, sandbox }) => {
    const names = { choices: [{ delta: { content: "见 [起诉状.docx](/Users/li/起诉状.docx)" } }] }
    await phone.route("**/v1/chat/completions", (route) =>
      route.fulfill({
        contentType: "text/event-stream",
        body: `data: ${JSON.stringify(names)}\n\ndata: [DONE]\n\n`
      })
    )
    await signInAlone(phone, sandbox)
    await openQuickly(phone)
    await enter(phone, "消息", "起诉状在哪里")
    await press(phone, "发送")
    await phone.getByRole("link", { name: /^起诉状.docx/ }).click()
    await reads(phone, "这个文件只能在电脑上打开")
  }
)

journey(
  "a question written without a network says so, and is asked once there is one",
  async ({ phone, sandbox }) => {
    await signInAlone(phone, sandbox)
    await untilKept(phone)
    // The phone has no network when the app starts.
    await phone.addInitScript(() =>
      Object.defineProperty(navigator, "onLine", { value: false, configurable: true })
    )
    await phone.reload()
    await openQuickly(phone)
    await enter(phone, "消息", "诉讼时效多久")
    await phone.getByRole("button", { name: "当前处于离线状态，连上网络后再试" }).waitFor()
    await phone.evaluate(() => {
      Reflect.deleteProperty(navigator, "onLine")
      window.dispatchEvent(new Event("online"))
    })
    await press(phone, "发送")
    await phone.getByText(/^关于「诉讼时效多久」/).waitFor()
  }
)

journeyOnBoth(
  "the key that deletes leaves a scene once there is nothing more to delete",
  async ({ phone, sandbox }) => {
    await signInAlone(phone, sandbox)
    await openQuickly(phone)
    await press(phone, "进入起草文书场景")
    await enter(phone, "消息", "诉")
    await phone.keyboard.press("Backspace")
    // If the app had left the scene, the button would be gone by now.
    await phone.waitForTimeout(300)
    await phone.getByRole("button", { name: "退出起草文书" }).waitFor()
    await phone.keyboard.press("Backspace")
    await phone.getByRole("button", { name: "退出起草文书" }).waitFor({ state: "detached" })
  }
)

journeyOnBoth(
  "two lawyers on one phone have questions and forms of their own",
  async ({ phone, sandbox }) => {
    const openEvent = () => phone.goto(`${sandbox.app}/capture/event`)
    const title = phone.getByRole("textbox", { name: "日程标题" })
    await signInAlone(phone, sandbox)
    await untilKept(phone)
    await openEvent()
    await title.fill("沈律师的庭")
    await toMainTabs(phone)
    await openQuickly(phone)
    await enter(phone, "消息", "沈律师的问题")
    // A hurried thumb taps twice, and has asked once.
    await phone.getByRole("button", { name: "发送" }).dblclick()
    await phone.getByRole("button", { name: "分享消息" }).waitFor()
    await signOut(phone)

    await register(phone, sandbox, "13900005555")
    await press(phone, "先不连")
    await phone.getByRole("tab", { name: "工作台" }).waitFor()
    await untilKept(phone)
    await phone.goto(`${sandbox.app}/quick`)
    await reads(phone, "还没有对话")
    await openEvent()
    expect(await title.inputValue()).toBe("")
    await signOut(phone)
    await askForCode(phone, "13800138000")
    await enter(phone, "验证码", await consoleOf(sandbox).smsCode("13800138000"))
    await press(phone, "登录")
    await isSignedIn(phone)
    await phone.goto(`${sandbox.app}/quick`)
    await phone.getByRole("button", { name: /沈律师的问题/ }).waitFor()
    await openEvent()
    expect(await title.inputValue()).toBe("沈律师的庭")
  }
)

journeyOnBoth(
  "a conversation goes into a case, where the office's agent goes on with it",
  async ({ phone, sandbox }) => {
    await signIn(phone, sandbox)
    await press(phone, "连接这台电脑：办公室电脑")
    await answerAtComputer(phone, sandbox, true)
    await openQuickly(phone)
    await enter(phone, "消息", "第577条怎么说")
    await press(phone, "发送")
    const answer = phone.getByText(/继续履行、采取补救措施或者赔偿损失等违约责任/)
    await answer.waitFor()

    // The computer is slow to show it.
    await consoleOf(sandbox).switchOn(sandbox.computers[0]!, "late-in-case")
    await press(phone, "会话设置")
    await press(phone, "加入案件")
    await phone.getByRole("button", { name: /离婚纠纷/ }).click()
    await phone.getByText(/^已加入案件《.*离婚纠纷》，正在同步/).waitFor()
    await answer.waitFor()
    await phone
      .getByText(/离婚纠纷$/)
      .first()
      .waitFor()
  }
)

journeyOnBoth(
  "a conversation goes into a case whole, with what is half-written there",
  async ({ phone, sandbox }) => {
    const { breakMailbox } = consoleOf(sandbox)
    await signIn(phone, sandbox)
    await press(phone, "连接这台电脑：办公室电脑")
    await answerAtComputer(phone, sandbox, true)
    await openQuickly(phone)
    await enter(phone, "消息", "第577条怎么说")
    await press(phone, "发送")
    await phone.getByText(/继续履行、采取补救措施或者赔偿损失等违约责任/).waitFor()
    // The computer has the first answer, and not the second one.
    await phone.waitForTimeout(3000)
    await breakMailbox({ call: "/v1/mailbox", as: "refuse", message: "稍后再试" })
    await enter(phone, "消息", "诉讼时效多久")
    await press(phone, "发送")
    await phone.getByText(/^关于「诉讼时效多久」/).waitFor()
    await enter(phone, "消息", "那这张借条呢")
    await press(phone, "添加附件")
    const choosing = phone.waitForEvent("filechooser")
    await press(phone, "照片")
    await (await choosing).setFiles(photographOf("借条"))
    await phone
      .getByText(/^已识别 \d+ 字$/)
      .last()
      .waitFor()

    await press(phone, "会话设置")
    await press(phone, "加入案件")
    const chosen = phone.getByRole("button", { name: /离婚纠纷/ })
    await chosen.click()
    await reads(phone, "这条对话还没传到这台电脑，稍等几秒再试。")
    await press(phone, "知道了")
    // She has pressed another client's case, and goes back before the conversation is there.
    await phone.getByRole("button", { name: /^许青棠/ }).click()
    await press(phone, "返回上一级")
    await breakMailbox()
    await press(phone, "会话设置")
    await press(phone, "加入案件")
    await chosen.click()
    await phone.getByRole("button", { name: /^案件：.*离婚纠纷/ }).waitFor()
    await reads(phone, "诉讼时效多久")
    await phone.getByRole("button", { name: "移除 借条.png" }).waitFor()
    expect(await phone.getByRole("textbox", { name: "消息" }).innerText()).toBe("那这张借条呢")
  }
)

journey(
  "on a tablet, a question that the phone has answered is among the latest conversations",
  async ({ sandbox, tablet }) => {
    await signInAndPairOverRelay(tablet, sandbox)
    await enter(tablet, "消息", "诉讼时效是几年")
    await press(tablet, "发送")
    await press(tablet, "返回上一级")
    await enter(tablet, "搜索会话", "诉讼时效是几年")
    await reads(tablet, "没有符合搜索的会话")
    await tablet.getByRole("tab", { name: "最近 1" }).click()
    await tablet.getByRole("button", { name: /^诉讼时效是几年/ }).click()
    await tablet.getByRole("heading", { name: "诉讼时效是几年" }).waitFor()
    await press(tablet, "返回上一级")

    // What is deleted in the list is open beside it no more.
    await enter(tablet, "搜索会话", "员工手册修订")
    const row = tablet.getByRole("button", { name: /^员工手册修订/ })
    await row.click()
    await tablet.getByRole("heading", { name: "员工手册修订" }).waitFor()
    await row.click({ button: "right" })
    await tablet.getByRole("menuitem", { name: "删除" }).click()
    await press(tablet, "删除")
    await tablet.getByRole("heading", { name: "新会话" }).waitFor()

    await enter(tablet, "搜索会话", "")
    // Archived conversations are in neither of the two lists.
    await tablet.getByRole("button", { name: /^已归档会话/ }).click()
    await tablet.getByText("一审为什么输").waitFor()
  }
)

journeyOnBoth(
  "what was asked while the office's computer sleeps is not said to be there before it has woken",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    const { setAwake } = consoleOf(sandbox)
    const [office] = sandbox.computers
    await setAwake(office!, false)
    await openTab(phone, "会话")
    await enter(phone, "消息", "第577条怎么说")
    await press(phone, "发送")
    await phone.getByText(/继续履行、采取补救措施/).waitFor()
    await openMe(phone)
    await phone.getByRole("button", { name: /^对话同步/ }).click()
    await reads(phone, "已投递加密信箱，还有 1 条新对话待唤醒落盘。")
    await press(phone, "知道了")
    await openTab(phone, "工具")
    await phone.getByRole("button", { name: /^办公室电脑，休眠中/ }).click()
    await reads(phone, "已投递加密信箱，还有 1 条新对话待唤醒落盘。")
    await press(phone, "知道了")
    await setAwake(office!, true)
    await phone.getByRole("button", { name: /^办公室电脑，在线/ }).click()
    await reads(phone, "已同步")
  }
)

journey("lawyers who share a browser do not run out of room", async ({ phone, sandbox }) => {
  // After many colleagues, only two free files are left for databases: one for this app's own, and one that every change
  // needs. The app has to add more.
  const context = await phone.context().browser()!.newContext({ viewport: phone.viewportSize() })
  const page = await context.newPage()
  await page.route("**/elsewhere", (route) => route.fulfill({ contentType: "text/html", body: "" }))
  await page.goto(`${sandbox.app}/elsewhere`)
  const countFiles = (made: ReadonlyArray<string> = []) =>
    page.evaluate(async (names) => {
      const root = await navigator.storage.getDirectory()
      const files = await root.getDirectoryHandle("expo-sqlite", { create: true })
      for (const name of names) await files.getFileHandle(name, { create: true })
      let count = 0
      for await (const _ of files.keys()) count++
      return count
    }, made)
  expect(await countFiles(["first", "second"])).toBe(2)
  await page.goto(sandbox.app)
  await expect.poll(() => countFiles()).toBeGreaterThan(2)

  await page.reload()
  await signInAlone(page, sandbox)
  await openQuickly(page)
  await enter(page, "消息", "第577条怎么说")
  await press(page, "发送")
  await page.getByRole("button", { name: /^已取到条文/ }).waitFor()
  await context.close()
})

journey(
  "who leaves while a picture of her question is still being read is told that it was not sent",
  async ({ phone, sandbox }) => {
    await signInAlone(phone, sandbox)
    await openQuickly(phone)
    await enter(phone, "消息", "第577条怎么说")
    await press(phone, "发送")
    await phone.getByRole("button", { name: /^已取到条文/ }).waitFor()
    await addPhotograph(phone)
    await untilKept(phone)
    // After a new start, the picture is read once she sends the question.
    await phone.route("**/v1/ocr/recognize", () => {})
    await phone.reload()
    await reads(phone, "发送时识别")
    await press(phone, "发送")
    await press(phone, "返回上一级")
    await reads(phone, "刚才的问题还没发出，仍在输入框里")
  }
)

const chooseModel = (name: string) => async (phone: Page) => {
  await phone.getByRole("button", { name: /^选择模型/ }).click()
  await phone.getByRole("radio", { name: new RegExp(name) }).click()
  await phone.getByRole("button", { name: new RegExp(`^选择模型，当前${name}`) }).waitFor()
}

/** Starts the app anew and sends the question. Its pictures are read once the result is called. */
const sendUnread = async (phone: Page, beforeSending?: (phone: Page) => Promise<void>) => {
  await untilKept(phone)
  const { promise, resolve } = Promise.withResolvers<void>()
  await phone.route("**/v1/ocr/recognize", async (route) => {
    await promise
    await route.continue()
  })
  await phone.reload()
  await phone.getByText("发送时识别").first().waitFor()
  await beforeSending?.(phone)
  await press(phone, "发送")
  await phone.getByRole("button", { name: "等识别完成" }).waitFor()
  return resolve
}

journey(
  "what she chooses while a picture of her question is still being read counts for this question",
  async ({ phone, sandbox }) => {
    await signInAlone(phone, sandbox)
    await openQuickly(phone)
    await enter(phone, "消息", "这两张借条有效吗")
    const first = await openPhotographs(phone)
    await first.setFiles(photographOf("借条"))
    await phone.getByText(/^已识别 \d+ 字$/).waitFor()

    const readFirst = await sendUnread(phone)
    const photographs = await openPhotographs(phone)
    readFirst()
    await reads(phone, "刚才的问题还没发出，仍在输入框里")
    await photographs.setFiles(photographOf("收条"))
    await phone
      .getByText(/^已识别 \d+ 字$/)
      .nth(1)
      .waitFor()

    // She has chosen a model, but right after sending, she opens the list once more.
    const readWhileChoosing = await sendUnread(phone, chooseModel("Gemini"))
    await phone.getByRole("button", { name: /^选择模型/ }).click()
    readWhileChoosing()
    await phone
      .getByText(/^已识别 \d+ 字$/)
      .nth(1)
      .waitFor()
    await phone.getByRole("button", { name: "关闭" }).first().click()
    await reads(phone, "刚才的问题还没发出，仍在输入框里")

    const readBoth = await sendUnread(phone)
    await chooseModel("Kimi")(phone)
    await untilRead(phone)
    const asking = phone.waitForRequest("**/v1/chat/completions")
    readBoth()
    expect((await asking).postDataJSON().model).toMatch(/kimi/)
    await reads(phone, "2 份材料")
  }
)

journey(
  "a question does not go to the AI service while she is choosing a client's case for it",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "会话")
    await enter(phone, "消息", "这张借条有效吗")
    await addPhotograph(phone)
    // The sheet with the models has only just closed when she sends.
    const readAll = await sendUnread(phone, chooseModel("Kimi"))
    await press(phone, "选择案件")
    const chosen = phone.getByRole("button", { name: /^周砚秋/ })
    await chosen.waitFor()
    readAll()
    await reads(phone, "刚才的问题还没发出，仍在输入框里")
    await chosen.click()
    await phone.getByRole("button", { name: "移除 借条.png" }).waitFor()
    expect(await phone.getByRole("textbox", { name: "消息" }).innerText()).toBe("这张借条有效吗")
  }
)

journey(
  "a question goes to the AI service although she has opened something else while its picture is read",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "会话")
    await enter(phone, "消息", "这张借条有效吗")
    await addPhotograph(phone)
    const readAll = await sendUnread(phone)
    await phone.getByRole("button", { name: /^律助/ }).click()
    await press(phone, "打开助理中心")
    const asking = phone.waitForRequest("**/v1/chat/completions")
    readAll()
    await asking
  }
)

for (const [list, button, choice] of [
  ["cases", "选择案件", /^周砚秋/],
  ["models", /^选择模型/, "关闭"]
] as const)
  journeyOnAndroidAlone(
    `nor does it while a notification has led her from the list of ${list} to another client`,
    async ({ phone, sandbox }) => {
      const { breakAiService, countFromNow } = consoleOf(sandbox)
      await signInAndPairOverRelay(phone, sandbox)
      await openTab(phone, "会话")
      await enter(phone, "消息", "这张借条有效吗")
      await addPhotograph(phone)
      await untilKept(phone)
      await phone.goto(sandbox.app)
      await openTab(phone, "会话")
      await reads(phone, "发送时识别")
      await breakAiService({ call: "/v1/ocr/recognize", as: "slow", delayMs: 3000, times: 1 })
      const asked = await countFromNow(ASK)
      await press(phone, "发送")
      await phone.getByRole("button", { name: button }).click()
      await phone.getByRole("button", { name: choice }).first().waitFor()
      phone.followLink(`cases/${sandbox.computers[0]!.environmentId}/${encodeURIComponent("离婚-沈采薇")}`)
      await reads(phone, "刚才的问题还没发出，仍在输入框里")
      expect(await asked()).toBe(0)
    }
  )
