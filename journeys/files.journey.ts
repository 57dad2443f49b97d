import { randomUUID } from "node:crypto"
import { mkdirSync, readdirSync, rmSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { expect } from "vitest"
import { Phone } from "../sandbox/computers/phone.testing.ts"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journey, journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { openConversations, phonesAt, signInAndPair } from "./kit/pairing.ts"
import { openMe, openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { downloaded, press, reads, untilRead } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"
import { wordsOf } from "./kit/wordsOf.ts"

const openFiles = async (phone: AnyPhone) => {
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await press(phone, "会话设置")
  await press(phone, "案卷文件")
}

const open = (phone: AnyPhone, name: string) =>
  phone.getByRole("button", { name, exact: true }).last().click()

const openEvidence = async (phone: AnyPhone) => {
  await open(phone, "证据")
  // A tap that follows at once counts as the second of two on the folder.
  await untilRead(phone)
}

const scan = (phone: AnyPhone) => phone.getByRole("button", { name: "查看借条扫描件.png大图" })

const title = (phone: AnyPhone) => phone.getByRole("heading", { name: "民事起诉状" })

journey("a pleading is shared also after the phone was emptied under it", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await openFiles(phone)
  await open(phone, "起诉状.md")
  await title(phone).waitFor()
  await downloaded(phone, "分享")
  await phone.evaluate(async () => {
    const root = await navigator.storage.getDirectory()
    const cache = await (await root.getDirectoryHandle("files")).getDirectoryHandle("cache")
    await cache.removeEntry("case-files", { recursive: true })
  })
  expect((await downloaded(phone, "分享")).name).toBe("起诉状.docx")
})

journey("a long file goes on coming after the connection broke", async ({ phone, sandbox }) => {
  const [office] = sandbox.computers
  const { breakComputer, countFromNow } = consoleOf(sandbox)
  const call = "veskora.caseFiles.readChunk"
  await signInAndPair(phone, sandbox)
  await openFiles(phone)
  await openEvidence(phone)
  await open(phone, "聊天记录导出.txt")
  const pieces = await countFromNow(call)
  await breakComputer(office!, { call, as: "slow", delayMs: 1000 })
  const file = downloaded(phone, "分享")
  await expect.poll(pieces).toBe(1)
  await breakComputer(office!, { call, as: "drop-before", times: 1 })
  expect((await file).bytes.length).toBeGreaterThan(1_000_000)
})

journey("who looks into one folder after another finds her place among them", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await openFiles(phone)
  // The list has so few folders that it only scrolls on a small screen.
  await phone.setViewportSize({ width: 390, height: 360 })
  const evidence = phone.getByRole("button", { name: "证据", exact: true }).last()
  await evidence.scrollIntoViewIfNeeded()
  const left = await evidence.boundingBox()
  // A folder that is tapped twice, as on a computer, opens all the same.
  await evidence.dblclick()
  await untilRead(phone)
  await press(phone, "返回上一级目录")
  await expect.poll(() => evidence.boundingBox()).toEqual(left)
})

journey("a recording falls silent when something else comes over it", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await openFiles(phone)
  await openEvidence(phone)
  await open(phone, "上门催款.webm")
  await phone.getByRole("button", { name: /^下载并播放/ }).click()
  const recording = phone.locator("video")
  await recording.evaluate((video: HTMLVideoElement) => {
    video.loop = true
    return video.play()
  })
  await press(phone, "问这份")
  await expect.poll(() => recording.evaluate((video: HTMLVideoElement) => video.paused)).toBe(true)
})

journeyOnAndroidAlone(
  "whoever thinks better of saving a file gives it to nobody, and a folder that takes none is changed for another",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openFiles(phone)
    await open(phone, "起诉状.md")
    await title(phone).waitFor()
    await press(phone, "更多")
    phone.turnsBack = true
    await press(phone, "保存到手机")
    await expect.poll(() => phone.turnsBack).toBe(false)
    // If the file were handed to another app, that would have happened by now.
    await phone.waitForTimeout(500)
    expect(phone.given).toEqual([])

    // She now chooses a folder that does not exist any more.
    phone.folder = "/gone"
    await press(phone, "更多")
    await press(phone, "保存到手机")
    await reads(phone, "这个文件夹存不进去，请换一个文件夹。")
    await untilRead(phone)
    phone.folder = null
    expect((await downloaded(phone, "重试")).name).toBe("起诉状.docx")
  }
)

journeyOnAndroidAlone(
  "a paper that comes late is offered to no other app once the lawyer has turned to something else",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const { breakComputer } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office)
    await openFiles(phone)
    await open(phone, "委托代理合同.docx")
    await breakComputer(office!, { call: "veskora.caseFiles.readChunk", as: "slow", delayMs: 3000 })
    await press(phone, "分享")
    await press(phone, "问这份")
    await phone.waitForTimeout(5000)
    expect(phone.given).toEqual([])
    await phone.goBack()
    await reads(phone, "文件已下载，可以预览。")
    await breakComputer(office!)
    expect((await downloaded(phone, "分享")).name).toBe("委托代理合同.docx")
  }
)

journeyOnAndroidAlone(
  "a paper that comes while the lawyer looks at another app is offered once she is back, unless she returns to another case",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const { breakComputer } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office)
    await openFiles(phone)
    await open(phone, "委托代理合同.docx")
    await breakComputer(office!, { call: "veskora.caseFiles.readChunk", as: "slow", delayMs: 1000 })
    const shareAndLeave = async () => {
      await press(phone, "分享")
      phone.leave()
      await phone.waitForTimeout(3000)
    }
    await shareAndLeave()
    phone.comeBack()
    await expect.poll(() => phone.given).toEqual(["委托代理合同.docx"])

    await shareAndLeave()
    phone.followLink(`cases/${office!.environmentId}/${encodeURIComponent("房屋租赁-溪午书店")}`)
    phone.comeBack()
    await phone.getByRole("heading", { name: /^溪午书店/ }).waitFor()
    await phone.waitForTimeout(1000)
    expect(phone.given).toHaveLength(1)
    await breakComputer(office!)
  }
)

journeyOnBoth(
  "a pleading is read, searched, copied from, saved and asked about, and is there without its computer",
  async ({ copied, phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openFiles(phone)
    await open(phone, "起诉状.md")
    await title(phone).waitFor()

    // The steward's button leads to what is said about this case.
    await phone.getByRole("button", { name: /^律助/ }).click()
    await phone.getByText(/^本案助理/).waitFor()
    await phone.goBack()

    await phone.getByTestId("doc-bar-find").click()
    await phone.getByTestId("doc-find-input").fill("利息")
    await reads(phone, "1 / 2")
    await phone.keyboard.press("Enter")
    await reads(phone, "2 / 2")
    // Escape ends the search, and the document stays open. In the search field it would only leave the field, so press
    // elsewhere first.
    await phone.getByText("2 / 2").click()
    await phone.keyboard.press("Escape")
    await phone.getByTestId("doc-bar-pick").click()
    await phone.getByText("具状人：周砚秋").click()
    await reads(phone, "已复制这一段")
    expect(await copied()).toBe("具状人：周砚秋")
    await press(phone, "更多")
    expect((await downloaded(phone, "保存到手机")).name).toBe("起诉状.docx")
    await reads(phone, "已保存到「文件」")

    await phone.goBack()
    await openEvidence(phone)
    await open(phone, "借条扫描件.png")
    await scan(phone).waitFor()
    await untilKept(phone)

    // The computer sleeps, and the app was closed in the meantime.
    for (const computer of sandbox.computers) await consoleOf(sandbox).setAwake(computer, false)
    await phone.goto(sandbox.app)
    await openConversations(phone)
    await openFiles(phone)
    await openEvidence(phone)
    await open(phone, "借条扫描件.png")
    await scan(phone).waitFor()
    await phone.goBack()
    await phone.getByText("回到上一层案卷目录").click()
    await open(phone, "起诉状.md")
    await title(phone).waitFor()

    await phone.getByTestId("doc-bar-ask").click()
    await phone.getByRole("textbox", { name: "消息" }).getByText("关于《起诉状》，").waitFor()
  }
)

journeyOnAndroidAlone(
  "what the lawyer has saved for a hearing is there also if the phone was cleaned up the night before",
  async ({ phone, sandbox }) => {
    await consoleOf(sandbox).makeWell()
    await signInAndPair(phone, sandbox)
    await openFiles(phone)
    await openEvidence(phone)
    await open(phone, "借条扫描件.png")
    await scan(phone).waitFor()
    await press(phone, "更多")
    await downloaded(phone, "保存到手机")
    await reads(phone, "已保存到「文件」")
    for (const computer of sandbox.computers) await consoleOf(sandbox).setAwake(computer, false)
    const cache = phone.storage.folderOf("cache")
    for (const folder of readdirSync(cache)) rmSync(path.join(cache, folder), { recursive: true })
    await phone.goto(`${sandbox.app}/papers`)
    await open(phone, "借条扫描件.png")
    await scan(phone).waitFor()
    await consoleOf(sandbox).makeWell()
  }
)

journeyOnAndroidAlone(
  "a picture that an earlier version has saved without its case is there without its computer",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    await signInAndPair(phone, sandbox, office)
    const { environmentId } = office!
    const folder = path.join(phone.storage.folderOf("cache"), "case-files", environmentId)
    const entry = {
      environmentId,
      relativePath: "证据/现场图.svg",
      version: "1",
      cacheFileName: "0ee65e3026d4722c-6b86b273ff34fce1.svg",
      totalBytes: 6,
      mimeType: "image/svg+xml",
      name: "现场图.svg",
      savedAt: "2026-03-02T02:11:00.000Z"
    }
    mkdirSync(folder, { recursive: true })
    writeFileSync(path.join(folder, entry.cacheFileName), "<svg/>")
    writeFileSync(path.join(folder, "manifest.json"), JSON.stringify({ schemaVersion: 1, entries: [entry] }))
    await consoleOf(sandbox).setAwake(office!, false)
    await phone.goto(`${sandbox.app}/papers`)
    await open(phone, "现场图.svg")
    await phone.getByText(/^显示的是本机保存的内容/).waitFor()
    await consoleOf(sandbox).makeWell()
  }
)

journeyOnBoth(
  "a settlement is handed out as it is on the computer, or the lawyer is told which version it is",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const { breakComputer, setAwake, writeSettlement } = consoleOf(sandbox)
    const write = async (text: string) => {
      await writeSettlement(office!, text)
      // What was read within the same second is not read again.
      await phone.waitForTimeout(1000)
    }
    const agreeOn = (amount: string) => write(`# 和解协议\n\n被告支付 ${amount} 元。`)
    const shared = async (button: string) => wordsOf((await downloaded(phone, button)).bytes)
    await setAwake(office!, true)
    await agreeOn("250,000")
    await signInAndPair(phone, sandbox)
    await openFiles(phone)
    await open(phone, "和解协议.md")
    await reads(phone, "被告支付 250,000 元。")
    // A computer that is too slow to say what its text is now may hand out another one.
    await breakComputer(office!, { call: "projects.readFile", as: "slow", delayMs: 9000 })
    await phone.waitForTimeout(1000)
    await press(phone, "分享")
    await reads(phone, "这份可能在电脑上改过")
    await press(phone, "先看看")
    await breakComputer(office!)
    await untilRead(phone)
    expect(await shared("分享")).toContain("250,000")

    // On a slow network, she is not asked whether an older one will do.
    const slow = { as: "slow", delayMs: 1800 } as const
    await breakComputer(
      office!,
      { ...slow, call: "projects.readFile" },
      { ...slow, call: "veskora.caseFiles.readChunk" }
    )
    await phone.waitForTimeout(1000)
    expect(await shared("分享")).toContain("250,000")
    await breakComputer(office!)

    // The other side does not get a sum that she has not read.
    await agreeOn("300,000")
    await press(phone, "分享")
    await reads(phone, "和你刚才看的不是同一版。")
    await press(phone, "先看看")
    await reads(phone, "被告支付 300,000 元。")
    expect(await shared("分享")).toContain("300,000")

    // Neither does it get one that comes into the text while the computer makes the Word file.
    for (const [sum, delayMs] of [
      ["305,000", 900],
      ["310,000", 2500]
    ] as const) {
      await breakComputer(office!, { call: "veskora.caseFiles.readChunk", as: "slow", delayMs })
      await phone.waitForTimeout(1000)
      await press(phone, "分享")
      await phone.waitForTimeout(200)
      await agreeOn(sum)
      await reads(phone, "这份可能在电脑上改过")
      await press(phone, "先看看")
      await breakComputer(office!)
      await reads(phone, `被告支付 ${sum} 元。`)
    }

    // Neither does it get one that comes into the text while the answer with the old text is still on its way.
    await breakComputer(
      office!,
      { call: "projects.readFile", as: "slow", delayMs: 1500 },
      { call: "veskora.caseFiles.readChunk", as: "slow", delayMs: 2300 }
    )
    await phone.waitForTimeout(1000)
    await press(phone, "分享")
    await phone.waitForTimeout(1800)
    await agreeOn("315,000")
    await reads(phone, "这份可能在电脑上改过")
    await press(phone, "先看看")
    await breakComputer(office!)
    await reads(phone, "被告支付 315,000 元。")

    // Neither does it if a newer text takes the place of the old one while she asks something, or right before she presses.
    await untilKept(phone)
    await setAwake(office!, false)
    // The conversation below has such a line, too.
    const ownCopy = phone.getByText(/^显示的是本机保存的内容/).last()
    await ownCopy.waitFor()
    await press(phone, "问这份")
    await agreeOn("320,000")
    await setAwake(office!, true)
    await expect.poll(() => phonesAt(sandbox, office!)).toBeGreaterThan(0)
    await phone.waitForTimeout(1000)
    await phone.goBack()
    await reads(phone, "这份在电脑上改过了，已换成最新的")
    await reads(phone, "被告支付 320,000 元。")
    await press(phone, "分享")
    await reads(phone, "和你刚才看的不是同一版。")
    await untilRead(phone)
    expect(await shared("仍然分享")).toContain("320,000")

    // Behind the page's menu, she does not see that the text changes.
    await press(phone, "问这份")
    await agreeOn("330,000")
    await breakComputer(office!, { call: "projects.readFile", as: "slow", delayMs: 2000 })
    await phone.goBack()
    await untilRead(phone)
    await press(phone, "更多")
    await reads(phone, "被告支付 330,000 元。")
    await phone.waitForTimeout(1700)
    await breakComputer(office!)
    await press(phone, "改为导出 PDF")
    await press(phone, "分享")
    await reads(phone, "和你刚才看的不是同一版。")
    await press(phone, "先看看")

    // The phone has read this version, but its Word file was made from the one before.
    await agreeOn("350,000")
    await phone.goBack()
    await breakComputer(office!, { call: "projects.readFile", as: "slow", delayMs: 1000 })
    await open(phone, "和解协议.md")
    // For a second, the old sum was on the page.
    await reads(phone, "这份在电脑上改过了，已换成最新的")
    await reads(phone, "被告支付 350,000 元。")
    await breakComputer(office!)
    await setAwake(office!, false)
    await press(phone, "分享")
    await phone.getByText(/^手机上的 Word 是 .* 的旧稿，和屏幕上的内容不一样。$/).waitFor()
    expect(await shared("仍分享旧稿")).toContain("320,000")

    await setAwake(office!, true)
    await expect.poll(() => phone.getByText(/^显示的是本机保存的内容/).count()).toBe(0)
    expect(await shared("分享")).toContain("350,000")
    await write("")
    await press(phone, "分享")
    await reads(phone, "文件不存在或已被移动")
    await phone.getByText(/和屏幕上的内容一致；电脑上的可能已经改过。$/).waitFor()
    expect(await shared("分享这一份")).toContain("350,000")
    await phone.getByText(/^文件不存在或已被移动，显示的是本机保存的内容/).waitFor()
  }
)

journeyOnBoth(
  "a contract or picture that a colleague changes after she has read it does not reach the other side without a question",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const colleague = await Phone.pair(await consoleOf(sandbox).newPairingLink(office!))
    const { projects } = await (await colleague.fetch("/api/orchestration/shell")).json()
    const { workspaceRoot: cwd } = projects.find(({ id }: { id: string }) => id === "民间借贷-周砚秋")
    const socket = await colleague.connect()
    const write = (relativePath: string, contents: string) =>
      socket.call("projects.writeFile", { cwd, relativePath, contents })
    const plan = (width: number) => `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="200"/>`
    await write("现场图.svg", plan(300))

    await signInAndPair(phone, sandbox, office)
    await openFiles(phone)
    await open(phone, "委托代理合同.docx")
    await downloaded(phone, "预览")
    await downloaded(phone, "分享")
    const contents = "律师费 80,000 元"
    await write("委托代理合同.docx", contents)
    await press(phone, "分享")
    await reads(phone, "和你刚才看的不是同一版。")
    await untilRead(phone)
    expect((await downloaded(phone, "仍然分享")).bytes.toString()).toBe(contents)

    await phone.goBack()
    await open(phone, "现场图.svg")
    await phone.getByRole("button", { name: "查看现场图.svg大图" }).waitFor()
    await write("现场图.svg", plan(3000))
    socket.close()
    await press(phone, "分享")
    await reads(phone, "和你刚才看的不是同一版。")
    await press(phone, "先看看")
    await untilRead(phone)
    expect((await downloaded(phone, "分享")).bytes.toString()).toBe(plan(3000))
  }
)

journeyOnBoth(
  "papers on the phone are found and given away where nothing else is left of their case",
  async ({ phone, sandbox }) => {
    await consoleOf(sandbox).setAwake(sandbox.computers[0]!, true)
    await signInAndPair(phone, sandbox)
    await openFiles(phone)
    await open(phone, "起诉状.md")
    await title(phone).waitFor()
    await downloaded(phone, "分享")
    await phone.goBack()
    await openEvidence(phone)
    await open(phone, "借条扫描件.png")
    await scan(phone).waitFor()
    await untilKept(phone)
    for (const computer of sandbox.computers) await consoleOf(sandbox).setAwake(computer, false)
    await openMe(phone)
    await phone.getByRole("button", { name: /^本地存储/ }).click()
    await reads(phone, "2 份材料")
    // Anything that is saved after the clearing would be counted again.
    await untilKept(phone)
    await press(phone, "清除全部缓存")
    await phone.getByRole("alertdialog").getByRole("button", { name: "清除全部缓存" }).click()
    await reads(phone, "还没有电脑缓存，看过会话和案件后会显示在这里。")

    await phone.goto(sandbox.app)
    await openTab(phone, "案件")
    await press(phone, "看手机上的 2 份材料")
    await open(phone, "借条扫描件.png")
    await scan(phone).waitFor()
    await phone.goBack()
    await open(phone, "起诉状.md")
    await title(phone).waitFor()
    await press(phone, "分享")
    expect((await downloaded(phone, "分享这一份")).name).toBe("起诉状.docx")
    await consoleOf(sandbox).makeWell()
  }
)

journeyOnBoth(
  "what was only looked at goes with its case, and what was saved stays and says that the case is gone",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    await signInAndPair(phone, sandbox)
    await openFiles(phone)
    await open(phone, "起诉状.md")
    await title(phone).waitFor()
    await press(phone, "更多")
    await downloaded(phone, "保存到手机")
    await phone.goBack()
    await openEvidence(phone)
    await open(phone, "借条扫描件.png")
    await scan(phone).waitFor()
    await untilKept(phone)

    const elsewhere = await Phone.pair(await consoleOf(sandbox).newPairingLink(office!))
    const socket = await elsewhere.connect()
    const deletion = { type: "project.delete", projectId: "民间借贷-周砚秋", force: true }
    await socket.call("orchestration.dispatchCommand", { ...deletion, commandId: randomUUID() })
    socket.close()
    await phone.goto(`${sandbox.app}/papers`)
    await reads(phone, "案件已从电脑删除")
    await phone.getByRole("button", { name: "起诉状.md" }).waitFor()
    expect(await phone.getByRole("button", { name: "借条扫描件.png" }).count()).toBe(0)

    await phone.goto(sandbox.app)
    await openMe(phone)
    await phone.getByRole("button", { name: /^本地存储/ }).click()
    await phone.getByRole("button", { name: /^1 份材料，清除/ }).click()
    await phone.getByText("其中 1 份的案件已从电脑删除，清除后可能找不回来。").waitFor()
  }
)
