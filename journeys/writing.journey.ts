import { expect } from "vitest"
import { journey, journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { pastePicture } from "./kit/pastePicture.ts"
import { photographOf } from "./kit/photograph.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const file = (name: string, mimeType: string, buffer: Buffer) => ({ name, mimeType, buffer })

journeyOnBoth(
  "files go along with a message, also those that take their time, fail at first, or wait for the computer",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { countFromNow, setAwake, switchOn } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office)
    const discarded = await countFromNow("veskora.attachments.discard")
    const openConversation = () => phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await openConversation()
    const openAnew = async () => {
      await phone.goto(sandbox.app)
      await openConversations(phone)
      await openConversation()
    }

    const choose = async (what: "文件" | "照片", ...files: ReadonlyArray<ReturnType<typeof file>>) => {
      await press(phone, "添加附件")
      const dialog = phone.waitForEvent("filechooser")
      await press(phone, what)
      await (await dialog).setFiles([...files])
    }

    await switchOn(office, "cannot-read")
    await choose("文件", file("借款合同.pdf", "application/pdf", Buffer.from("%PDF-1.4")))
    await phone.getByRole("button", { name: "重试上传 借款合同.pdf" }).waitFor()
    await enter(phone, "消息", "请看这两份材料")
    await reads(phone, "请重试或移除失败的附件")
    await switchOn(office, "reads-slowly")
    await press(phone, "重试上传 借款合同.pdf")
    await choose("照片", file("转账记录.heic", "image/heic", photographOf("转账记录").buffer))
    // Phones save photographs as HEIC. The app for Android can read that, this browser can't.
    await choose("照片", file("现场.heic", "image/heic", Buffer.from("\0\0\0\x18ftypheic")))
    await phone
      .getByRole("button", { name: "移除 现场.jpg" })
      .or(phone.getByText("现场.heic 不是支持的图片类型，请添加 GIF、JPEG、PNG 或 WebP 图片。"))
      .waitFor()
    if (await phone.getByRole("button", { name: "知道了" }).isVisible()) await press(phone, "知道了")
    await phone.getByRole("button", { name: "发送", exact: true }).click({ timeout: 15_000 })
    await phone.getByText("待发送").waitFor({ state: "detached" })
    await reads(phone, "借款合同.pdf")
    await phone.getByRole("button", { name: "转账记录.png", exact: true }).waitFor()

    // What cannot be sent is refused when it is chosen.
    await choose("文件", file("程序.exe", "application/x-msdownload", Buffer.from("MZ")))
    await reads(phone, "电脑端不接收这种文件：程序.exe。")
    await press(phone, "知道了")

    // Away from the computer it all waits here, and a message can be taken back as long as it does.
    await switchOn(office)
    await setAwake(office, false)
    await phone.getByText(/^显示的是本机保存的内容/).waitFor()
    await choose("文件", file("笔录.txt", "text/plain", Buffer.from("问：…")))
    await reads(phone, "等待连接")
    await press(phone, "排队")
    await reads(phone, "待发送")
    await phone.getByText("请帮我看看这份材料", { exact: true }).click({ delay: 800 })
    await phone.getByRole("menuitem", { name: "编辑" }).click()
    await phone.getByText("待发送").waitFor({ state: "detached" })
    await enter(phone, "消息", "请核对笔录")
    await press(phone, "排队")
    await untilKept(phone)
    await openAnew()
    await reads(phone, "待发送")
    await setAwake(office, true)
    await phone.getByText("待发送").waitFor({ state: "detached" })
    await openAnew()
    await reads(phone, "请核对笔录")
    await reads(phone, "笔录.txt")
    expect(await phone.getByText("请核对笔录", { exact: true }).count()).toBe(1)
    // The phone had the computer delete one file at most: the one that could not be read.
    expect(await discarded()).toBeLessThanOrEqual(1)
  }
)

journeyOnBoth(
  "a waiting message that is changed below other words is gone on with at its end",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await phone.getByRole("button", { name: "借条扫描件.png", exact: true }).waitFor()
    await consoleOf(sandbox).setAwake(sandbox.computers[0]!, false)
    await enter(phone, "消息", "请补上收据")
    await press(phone, "排队")
    await reads(phone, "待发送")
    await enter(phone, "消息", "还有")
    await phone.getByText("请补上收据", { exact: true }).click({ delay: 800 })
    await phone.getByRole("menuitem", { name: "编辑" }).click()
    const field = phone.getByRole("textbox", { name: "消息" })
    await expect.poll(() => field.innerText()).toMatch(/^还有\s+请补上收据$/)
    // The caret follows the text.
    await phone.waitForTimeout(200)
    await phone.keyboard.type("第三页")
    await expect.poll(() => field.innerText()).toMatch(/^还有\s+请补上收据第三页$/)
    await consoleOf(sandbox).setAwake(sandbox.computers[0]!, true)
  }
)

journeyOnBoth("a sign calls what the agent has learnt, by name", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await press(phone, "添加附件")
  await press(phone, "快捷指令")
  await phone.getByRole("button", { name: /^skill:contract-review/ }).click()
  await phone.keyboard.type("看第七条")
  await press(phone, "发送")
  await reads(phone, "合同审查 看第七条")
  // In the answer, the skill's name stands out from the words around it.
  await reads(phone, "$contract-review")

  // The button also offers the skills behind a text that she has already written.
  await enter(phone, "消息", "再看第八条，用")
  await press(phone, "添加附件")
  await press(phone, "快捷指令")
  await phone.getByRole("button", { name: /^合同审查/ }).click()
  await press(phone, "发送")
  await reads(phone, "再看第八条，用 合同审查")
})

journeyOnBoth("what is chosen in the midst of a text is gone on with there", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await enter(phone, "消息", "先看 第七条")
  for (const _ of "第七条") await phone.keyboard.press("ArrowLeft")
  await phone.keyboard.type("$con")
  await phone.getByRole("button", { name: /^合同审查/ }).click()
  await phone.keyboard.type("里的")
  await press(phone, "发送")
  await reads(phone, "先看 合同审查 里的第七条")

  // This also works in front of white space, and after she has deleted the blank that follows the skill.
  await enter(phone, "消息", "再看\n谢谢")
  for (const _ of "\n谢谢") await phone.keyboard.press("ArrowLeft")
  await phone.keyboard.type(" ")
  // A busy phone tells of both keys at once.
  await Promise.all([phone.keyboard.type("$"), phone.keyboard.type("c")])
  for (const letter of "on") await phone.keyboard.type(letter)
  await phone.getByRole("button", { name: /^合同审查/ }).click()
  const field = phone.getByRole("textbox", { name: "消息" })
  await expect.poll(() => field.innerText()).toMatch(/^再看\s+合同审查/)
  await phone.keyboard.press("Backspace")
  for (const letter of "里的第八条") await phone.keyboard.type(letter)
  await press(phone, "发送")
  await phone.getByText(/^再看 合同审查 里的第八条\s+谢谢$/).waitFor()

  // A sum behind the caret stays, though "$" and the sum could be the name of a skill.
  await enter(phone, "消息", "核对 300000 元")
  for (const _ of "300000 元") await phone.keyboard.press("ArrowLeft")
  for (const letter of "$con") await phone.keyboard.type(letter)
  await phone.getByRole("button", { name: /^合同审查/ }).click()
  await press(phone, "发送")
  await reads(phone, "核对 合同审查 300000 元")

  // A name that she has typed to its end becomes a skill once she writes elsewhere, and she stays there.
  await enter(phone, "消息", "再看第九条 \n谢谢")
  for (const _ of "\n谢谢") await phone.keyboard.press("ArrowLeft")
  for (const letter of "$contract-review") await phone.keyboard.type(letter)
  for (const _ of " $contract-review") await phone.keyboard.press("ArrowLeft")
  for (const letter of "，用") {
    await phone.keyboard.type(letter)
    await phone.waitForTimeout(80)
  }
  await expect.poll(() => field.innerText()).toMatch(/^再看第九条，用\s+合同审查\s+谢谢$/)
})

journey("a skill that was chosen by mistake is undone, and redone", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  const field = phone.getByRole("textbox", { name: "消息" })
  // She may choose one before she has written anything.
  await press(phone, "添加附件")
  await press(phone, "快捷指令")
  await phone.getByRole("button", { name: /contract-review/ }).click()
  await expect.poll(() => field.innerText()).toMatch(/^合同审查\s*$/)
  await field.press("Control+z")
  await expect.poll(() => field.innerText()).toBe("/")

  await enter(phone, "消息", "用 $合同")
  await phone.getByRole("button", { name: /^合同审查/ }).click()
  await expect.poll(() => field.innerText()).toMatch(/^用\s+合同审查\s*$/)
  await field.press("Control+z")
  // The menu is open again.
  await phone.getByRole("button", { name: /^合同审查/ }).waitFor()
  expect(await field.innerText()).toBe("用 $合同")
  await field.press("Control+y")
  await expect.poll(() => field.innerText()).toMatch(/^用\s+合同审查\s*$/)

  // What she wrote earlier is not undone, however often she presses.
  await phone.goBack()
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await expect.poll(() => field.innerText()).toMatch(/^用\s+合同审查\s*$/)
  await field.press("x")
  for (const _ of "xx") await field.press("Control+z")
  expect(await field.innerText()).toMatch(/^用\s+合同审查\s*$/)

  // It is not undone either if she presses the field before a slow disk has given it.
  await untilKept(phone)
  await phone.addInitScript(() => {
    const { getFileHandle } = FileSystemDirectoryHandle.prototype
    const pressed = new Promise((resolve) => addEventListener("focusin", resolve))
    FileSystemDirectoryHandle.prototype.getFileHandle = async function (name, options) {
      if (name === "drafts.json") await pressed
      return getFileHandle.call(this, name, options)
    }
  })
  await phone.reload()
  await field.click()
  await expect.poll(() => field.innerText()).toMatch(/^用\s+合同审查\s*$/)
  await field.press("Control+z")
  expect(await field.innerText()).toMatch(/^用\s+合同审查\s*$/)
})

journeyOnAndroidAlone(
  "a skill and the words beside it stay whole, whatever she composes, types over or undoes",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await enter(phone, "消息", "看 $con")
    await phone.getByRole("button", { name: /^合同审查/ }).click()
    const field = phone.getByRole("textbox", { name: "消息" })
    await expect.poll(() => field.innerText()).toBe("看 合同审查")
    await phone.keyboard.press("Backspace")
    await phone.keyboard.compose("de")
    await phone.keyboard.type("的")
    await phone.keyboard.compose("dii")
    await phone.keyboard.press("Backspace")
    await phone.keyboard.type("第")
    await phone.keyboard.type("七条")
    expect(await field.innerText()).toBe("看 合同审查的第七条")
    await press(phone, "发送")
    await reads(phone, "看 合同审查 的第七条")

    // Words that take the place of a skill stay whole, too, though they begin like its name.
    await enter(phone, "消息", "$contract-review ")
    await expect.poll(() => field.innerText()).toBe("合同审查")
    await enter(phone, "消息", "合同呢")
    await press(phone, "发送")
    await reads(phone, "合同呢")

    // A skill stays one when she takes back what she has written behind it.
    await enter(phone, "消息", "$contract-review ")
    await expect.poll(() => field.innerText()).toBe("合同审查")
    await phone.keyboard.press("Backspace")
    for (const letter of "再看") {
      await phone.keyboard.type(letter)
      await phone.waitForTimeout(80)
    }
    await phone.keyboard.undo()
    await phone.keyboard.undo()
    expect(await field.innerText()).toBe("合同审查再")
    await press(phone, "发送")
    await reads(phone, "合同审查 再")

    // A skill also stays one if she selects a word before it, or all, and then writes behind it while the phone is busy.
    const { keyboard } = phone.screen
    for (const [selected, words] of [
      ["看", "的结论"],
      ["看 合同审查", "的理由"]
    ] as const) {
      await enter(phone, "消息", "看 $contract-review ")
      await expect.poll(() => field.innerText()).toBe("看 合同审查")
      await phone.keyboard.press("Backspace")
      const typedInto = keyboard.field()!
      keyboard.select(typedInto, 0, selected.length)
      await phone.waitForTimeout(80)
      const { length } = keyboard.textIn(typedInto)
      keyboard.select(typedInto, length, length)
      keyboard.type(typedInto, words)
      await press(phone, "发送")
      await reads(phone, `看 合同审查 ${words}`)
    }

    // What she wrote earlier is not undone, however often she presses.
    await enter(phone, "消息", "看 $contract-review ")
    await phone.goBack()
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await expect.poll(() => field.innerText()).toBe("看 合同审查")
    await field.click()
    await phone.keyboard.type("错")
    const undo = async () => {
      for (const _ of "xxx") {
        await phone.waitForTimeout(200)
        await phone.keyboard.undo()
      }
    }
    await undo()
    expect(await field.innerText()).toBe("看 合同审查")

    // Nor is a message that comes back while she writes the next one.
    await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, {
      call: "orchestration.dispatchCommand thread.turn.start",
      as: "refuse",
      delayMs: 1000,
      times: 1
    })
    await press(phone, "发送")
    await phone.keyboard.type("还有")
    await expect.poll(() => field.innerText()).toBe("还有 看 合同审查")
    await undo()
    expect(await field.innerText()).toBe("还有 看 合同审查")
  }
)

journeyOnBoth("pictures are pasted into a message", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await enter(phone, "消息", "请看截图")
  await pastePicture(phone, photographOf("聊天一"))
  await pastePicture(phone, photographOf("聊天二"))
  await phone.getByRole("button", { name: "移除 图片.png" }).nth(1).waitFor()
  await phone.getByRole("button", { name: "发送", exact: true, disabled: false }).click()
  await phone.getByText(/^附件我看过了（图片\.png、图片\.png）/).waitFor()
})

journey(
  "a table is pasted as its text though its program copies a picture, too",
  async ({ phone, sandbox }) => {
    await phone.context().grantPermissions(["clipboard-read", "clipboard-write"])
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    const field = phone.getByRole("textbox", { name: "消息" })
    const paste = async (words: Readonly<Record<string, string>>) => {
      await phone.evaluate(async (texts) => {
        const picture = new OffscreenCanvas(9, 9)
        picture.getContext("2d")
        const copied = { ...texts, "image/png": picture.convertToBlob() }
        await navigator.clipboard.write([new ClipboardItem(copied)])
      }, words)
      await field.press("Control+v")
    }
    await paste({ "text/plain": "本金\t300000", "text/html": "<table><td>本金<td>300000</table>" })
    await expect.poll(() => field.innerText()).toMatch(/^本金\s+300000$/)
    const pictures = phone.getByRole("button", { name: "移除 图片.png" })
    expect(await pictures.count()).toBe(0)
    // This is how a browser copies a picture from a page.
    await paste({ "text/html": '<img src="https://example.com/a.png" alt="借条">' })
    await pictures.waitFor()
  }
)

journey("whoever has a keyboard chooses skills and files with it", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  const field = phone.getByRole("textbox", { name: "消息" })
  const keys = async (...names: ReadonlyArray<string>) => {
    for (const name of names) await phone.keyboard.press(name)
  }
  await field.pressSequentially("先看\n$")
  await phone.getByRole("button", { name: /^合同审查/ }).waitFor()
  await keys("ArrowDown", "ArrowDown", "Enter")
  await field.getByText("类案检索", { exact: true }).waitFor()

  // Enter takes the first suggestion at once. With no menu open, it begins a new line again.
  await field.pressSequentially("@借条")
  // The conversation shows a picture of the same name, but only the suggestion has the folder's name in it.
  await phone
    .getByRole("button", { name: /^借条.*，证据/ })
    .first()
    .waitFor()
  await keys("Enter")
  await field.getByText(/^借条/).waitFor()
  await keys("Enter")
  await phone.keyboard.type("谢谢")
  expect(await field.innerText()).toMatch(/^先看\n[^]*\n谢谢$/)
})

journey(
  "what finds no room on the disk stays in its field, says so, and goes once there is room",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    const system = await phone.context().newCDPSession(phone)
    const { origin } = new URL(sandbox.app)
    await system.send("Storage.overrideQuotaForOrigin", { origin, quotaSize: 1000 })
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    // A picture is not loaded twice because there is no room for it.
    await phone.getByText("图片不可用").first().waitFor()
    const field = phone.getByRole("textbox", { name: "消息" })
    await enter(phone, "消息", "还差一份收条")
    await press(phone, "发送")
    await reads(phone, "没发出去：存储空间不足，请腾出一些空间后再试。")
    await field.getByText("还差一份收条").waitFor()
    await system.send("Storage.overrideQuotaForOrigin", { origin })
    await press(phone, "发送")
    await field.getByText("还差一份收条").waitFor({ state: "detached" })
    await phone.getByText("还差一份收条").first().waitFor()
  }
)
