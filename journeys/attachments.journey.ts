import { readFileSync } from "node:fs"
import { expect } from "vitest"
import type { AnyPhone, ChosenFile } from "./kit/anyPhone.ts"
import { journey, journeyOnAndroidAlone, journeyOnBoth, journeyWithRealLists } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { longScreenshotOf, photographOf } from "./kit/photograph.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { downloaded, enter, press, reads } from "./kit/touch.ts"

const VOLUME: ChosenFile = { name: "卷宗.txt", mimeType: "text/plain", buffer: Buffer.from("共一页") }
const SCREENSHOT = longScreenshotOf("聊天记录")
const VOLUME_CARD = "打开卷宗.txt，TXT · 1 KB"

const choose = async (phone: AnyPhone, what: "文件" | "照片", file: ChosenFile) => {
  await press(phone, "添加附件")
  const dialog = phone.waitForEvent("filechooser")
  await press(phone, what)
  await (await dialog).setFiles(file)
  await phone.getByRole("button", { name: `移除 ${file.name}` }).waitFor()
}

const ask = async (phone: AnyPhone, question: string) => {
  await enter(phone, "消息", question)
  await phone.getByRole("button", { name: "发送", exact: true }).click({ timeout: 15_000 })
  await phone.getByText("待发送").waitFor({ state: "detached" })
}

journey("whoever photographs page after page sees the last one", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  for (const page of "一二三四五六") await choose(phone, "照片", photographOf(page))
  const last = phone.getByRole("button", { name: "移除 六.png" })
  await expect.poll(async () => (await last.boundingBox())!.x).toBeLessThan(phone.viewportSize()!.width)
})

journeyOnBoth("what was sent along can be read and handed on", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await choose(phone, "照片", SCREENSHOT)
  await choose(phone, "文件", VOLUME)
  await ask(phone, "请看这些材料")

  // A long screenshot opens at full width, to be scrolled: shrunk to fit the screen, nobody could read it.
  await phone.getByRole("button", { name: "聊天记录.png", exact: true }).click()
  await phone.getByTestId("picture-page").waitFor()
  await press(phone, "关闭图片")
  const { bytes, name } = await downloaded(phone, VOLUME_CARD)
  expect([name, bytes.toString()]).toEqual(["卷宗.txt", "共一页"])

  // The picture stays on the phone, and can be given to somebody while the computer sleeps.
  const { setAwake } = consoleOf(sandbox)
  const [office] = sandbox.computers
  await setAwake(office!, false)
  await phone.getByRole("button", { name: "聊天记录.png", exact: true }).click()
  const picture = await downloaded(phone, "保存或分享")
  expect([picture.name, picture.bytes.length]).toEqual(["聊天记录.png", SCREENSHOT.buffer.length])
  await setAwake(office!, true)
})

journeyOnAndroidAlone(
  "half a document from a cloud drive is not taken for the whole",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    const short = { ...VOLUME, name: "封面.txt", buffer: Buffer.from("卷") }
    const long = { ...VOLUME, name: "Final loan agreement.txt" }
    const isThere = ({ name }: ChosenFile) => phone.getByRole("button", { name: `移除 ${name}` })
    const add = async (bytes: number) => {
      phone.documentBytes = bytes
      await press(phone, "添加附件")
      const dialog = phone.waitForEvent("filechooser")
      await press(phone, "文件")
      await (await dialog).setFiles([long, short])
    }
    const isRefused = async () => {
      await reads(phone, `文件 ${long.name} 没有读完整，可能是网络断了。请再添加一次。`)
      await press(phone, "知道了")
      await isThere(short).click()
      expect(await isThere(long).count()).toBe(0)
    }
    await add(short.buffer.length)
    await isRefused()
    await add(Infinity)
    await isThere(long).click()
    await isThere(short).click()
    // The drive has told the right size of this document, so it is still not all.
    await add(short.buffer.length)
    await isRefused()
    await phone.context().setOffline(true)
    await add(short.buffer.length)
    await isRefused()
    await phone.context().setOffline(false)
    // The drive may tell a wrong size.
    await add(short.buffer.length)
    await reads(phone, "文件可能不完整")
    await press(phone, "知道了")
    await isThere(long).waitFor()
  }
)

journeyOnBoth("a message that waits can be held at its picture to change it", async ({ phone, sandbox }) => {
  const { makeWell, setAwake } = consoleOf(sandbox)
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await phone.getByText(/^逾期之后仍按约定利率/).waitFor()
  await setAwake(sandbox.computers[0]!, false)
  await choose(phone, "照片", SCREENSHOT)
  await press(phone, "排队")
  await phone.getByText("待发送").waitFor()
  await phone.getByRole("img", { name: SCREENSHOT.name }).click({ delay: 800 })
  await phone.getByRole("menuitem", { name: "编辑" }).click()
  await phone.getByRole("button", { name: `移除 ${SCREENSHOT.name}` }).waitFor()
  await makeWell()
})

journey("a PDF that was sent along opens, to be read", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  const buffer = readFileSync(`${import.meta.dirname}/../sandbox/computers/practice/notice.pdf`)
  // Not every program names the type of a file.
  await choose(phone, "文件", { name: "通知.pdf", mimeType: "application/octet-stream", buffer })
  await ask(phone, "请看通知")
  const page = phone.waitForEvent("popup")
  await phone.getByRole("button", { name: /^打开通知.pdf/ }).click()
  await page
})

journey(
  "a long file that was sent along goes on coming after the connection broke",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const { breakComputer, countFromNow, makeWell } = consoleOf(sandbox)
    const call = "veskora.attachments.readChunk"
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await choose(phone, "文件", { ...VOLUME, name: "全卷.txt", buffer: Buffer.alloc(1_000_000, "卷") })
    await ask(phone, "请看全卷")
    const card = phone.getByRole("button", { name: /^打开全卷.txt/ })
    await card.waitFor()
    const pieces = await countFromNow(call)
    await breakComputer(office!, { call, as: "slow", delayMs: 1000 })
    const given = phone.waitForEvent("download")
    await card.click()
    await expect.poll(pieces).toBe(1)
    await breakComputer(office!, { call, as: "drop-before", times: 1 })
    expect((await given).suggestedFilename()).toBe("全卷.txt")
    await makeWell()
  }
)

const FILM = {
  name: "录像.mp4",
  mimeType: "video/mp4",
  buffer: readFileSync(`${import.meta.dirname}/../sandbox/computers/practice/corridor.webm`)
}

journey(
  "a film that was sent along stays in its place when the connection breaks",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await choose(phone, "文件", FILM)
    await ask(phone, "请看录像")
    await phone.getByTestId("video-thumbnail").waitFor()
    // The film and its first picture begin with the same bytes.
    await phone.waitForTimeout(1000)
    await press(phone, "播放录像.mp4")
    const film = phone.getByRole("dialog").locator("video")
    await expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThan(0)
    // Some browsers play a file only if its type says that it is a video.
    const kind = film.evaluate(async ({ src }: HTMLVideoElement) => (await (await fetch(src)).blob()).type)
    expect(await kind).toBe(FILM.mimeType)
    await film.evaluate((video: HTMLVideoElement) => {
      video.pause()
      video.currentTime = 1.5
    })
    const { makeWell, setAwake } = consoleOf(sandbox)
    await setAwake(sandbox.computers[0]!, false)
    await phone.getByText(/^显示的是本机保存的内容/).waitFor()
    await phone.waitForTimeout(500)
    expect(await film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBe(1.5)
    await makeWell()
  }
)

journeyWithRealLists(
  "a file arrives also while the reader has gone on to something else",
  async ({ drag, phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await choose(phone, "文件", VOLUME)
    await ask(phone, "请看卷宗")
    const card = phone.getByRole("button", { name: VOLUME_CARD })
    await card.waitFor()
    // Enough messages that the list drops the rows that are far away. The computer answers none, so they all stay queued.
    const { breakComputer } = consoleOf(sandbox)
    const [office] = sandbox.computers
    await breakComputer(
      office!,
      { call: "orchestration.dispatchCommand thread.turn.start", as: "silence" },
      { call: "veskora.attachments.readChunk", as: "slow", delayMs: 5000 }
    )
    for (let question = 1; question <= 70; question++) {
      await enter(phone, "消息", `${question}`)
      await press(phone, "发送")
    }

    await drag(-10_000)
    const file = phone.waitForEvent("download")
    await card.click()
    await drag(6000)
    expect(await card.count()).toBe(0)
    expect((await file).suggestedFilename()).toBe("卷宗.txt")
  }
)
