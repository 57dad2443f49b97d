import type { Page } from "playwright-core"
import { expect } from "vitest"
import { placesInPdf } from "../sandbox/computers/images/pdfPlaces.testing.ts"
import type { AnyPhone, ChosenFile } from "./kit/anyPhone.ts"
import { journey, journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { lateFilesOf } from "./kit/lateFiles.ts"
import { pairAnother, signInAndPair } from "./kit/pairing.ts"
import { photographOf } from "./kit/photograph.ts"
import { openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, downloaded, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const EXPORT = "veskora.images.export"

/** What a camera notes in a photograph that it took upright and stored lying down. */
const TAKEN_UPRIGHT = Buffer.from(
  "ffe1002245786966000049492a0008000000010012010300010000000600000000000000",
  "hex"
)

const picture = async (phone: Page, name: string, width: number, height: number) => {
  const type = name.endsWith("png") ? "image/png" : "image/jpeg"
  const base64 = await phone.evaluate(
    ([mimeType, ...size]) => {
      const canvas = Object.assign(document.createElement("canvas"), { width: size[0], height: size[1] })
      canvas.getContext("2d")!.fillRect(20, 20, 100, 100)
      return canvas.toDataURL(mimeType).split(",")[1]!
    },
    [type, width, height] as const
  )
  return { name, mimeType: type, buffer: Buffer.from(base64, "base64") }
}

const choose = async (phone: AnyPhone, files: ReadonlyArray<ChosenFile>) => {
  await press(phone, "添加素材")
  const dialog = phone.waitForEvent("filechooser")
  await press(phone, "从相册选")
  await (await dialog).setFiles([...files])
}

const openImages = async (phone: AnyPhone) => {
  await openTab(phone, "工具")
  await phone.getByRole("button", { name: /^拍卷转 PDF，/ }).click()
}

/** Where the images lie on a page of the preview, in the form that `placesInPdf` has for the PDF file. */
const placesInPreview = async (phone: Page, pageNumber: number) => {
  await phone.getByTestId("pages").evaluate((pages, index) => {
    pages.scrollLeft = index * pages.clientWidth
  }, pageNumber - 1)
  await phone.getByText(`第 ${pageNumber} 页 / 共`).waitFor()
  const paper = phone.getByRole("group", { name: new RegExp(`^第 ${pageNumber} 页，`) })
  return paper.evaluate((page) => {
    const { height, left, top, width } = page.getBoundingClientRect()
    const images = [...page.querySelectorAll("[data-testid=page-image]")].map((image) => {
      const box = image.getBoundingClientRect()
      return [box.left - left, box.top - top, box.width, box.height].map((length) => length / width)
    })
    return { ratio: height / width, images }
  })
}

journey("three pictures become a PDF whose pages are those of the preview", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  const lying = await picture(phone, "合同.jpg", 1200, 900)
  const jpeg = lying.buffer
  const upright = {
    ...lying,
    buffer: Buffer.concat([jpeg.subarray(0, 2), TAKEN_UPRIGHT, jpeg.subarray(2)])
  }
  await openImages(phone)
  await choose(phone, [
    upright,
    await picture(phone, "现场.jpg", 1200, 900),
    await picture(phone, "微信.png", 400, 2600)
  ])
  await reads(phone, "预览和生成用同一套排版")
  await press(phone, "下一步：看看排版")
  await reads(phone, "第 1 页 / 共 4 页")
  const shown = []
  for (const pageNumber of [1, 2, 3, 4]) shown.push(await placesInPreview(phone, pageNumber))
  await press(phone, "生成 PDF")
  await reads(phone, "已生成 PDF")
  const { bytes, name } = await downloaded(phone, "分享")

  expect(name).toBe("合同.pdf")
  const made = await placesInPdf(bytes)
  expect(made.map(({ images }) => images.length)).toEqual([1, 1, 2, 1])
  const numbers = (pages: typeof made) => pages.flatMap(({ images, ratio }) => [ratio, ...images.flat()])
  const expected = numbers(made)
  for (const [index, number] of numbers(shown).entries()) expect(number).toBeCloseTo(expected[index]!, 2)
  const [, , width, height] = made[0]!.images[0]!
  expect(height! / width!).toBeCloseTo(4 / 3, 3)
})

journeyOnBoth(
  "photographs that could not be sent stay, and all go at one touch",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { breakComputer } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, computer)
    await openImages(phone)
    await breakComputer(computer!, {
      call: "veskora.attachments.beginUpload",
      as: "refuse",
      message: "电脑正忙"
    })
    await choose(phone, [photographOf("合同"), photographOf("借条")])
    await phone.getByRole("button", { name: "第 2 个素材，借条.png，电脑正忙" }).waitFor()
    const photograph = phone.getByRole("button", { name: "第 1 个素材，合同.png，电脑正忙" })
    await breakComputer(computer!)
    await photograph.click()
    await reads(phone, "预览和生成用同一套排版")
  }
)

journeyOnBoth(
  "a photograph that a cloud drive has yet to hand out is said to be on its way, also to who chooses another one meanwhile",
  async ({ phone, sandbox }) => {
    const { handOut, hold } = await lateFilesOf(phone)
    await signInAndPair(phone, sandbox)
    await openImages(phone)
    await hold()
    await choose(phone, [photographOf("借条")])
    await reads(phone, "前面选的图片还在读取…")
    await press(phone, "添加素材")
    await press(phone, "从相册选")
    await reads(phone, "前面选的图片还没读完，请稍后再添加")
    await handOut()
    await reads(phone, "预览和生成用同一套排版")
  }
)

journeyOnBoth(
  "a PDF stays on the screen when a cloud drive hands out one more photograph, which is said not to be in it",
  async ({ phone, sandbox }) => {
    const { handOut, hold } = await lateFilesOf(phone)
    await signInAndPair(phone, sandbox)
    await openImages(phone)
    await choose(phone, [photographOf("欠条")])
    await reads(phone, "预览和生成用同一套排版")
    await hold()
    await choose(phone, [photographOf("收条")])
    await press(phone, "下一步：看看排版")
    await press(phone, "生成 PDF")
    await reads(phone, "已生成 PDF")
    await handOut()
    await phone.getByText(/^有 1 张没能处理，不在这份 PDF 里/).waitFor()
    await reads(phone, "已生成 PDF")
    await press(phone, "再处理一组")
    await reads(phone, "2 张都留在手机上，不用重拍")
  }
)

journeyOnBoth(
  "photographs that a cloud drive hands out after she has left them are still for their client",
  async ({ phone, sandbox }) => {
    const { handOut, hold } = await lateFilesOf(phone)
    await signInAndPair(phone, sandbox)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 溪午书店/ }).click()
    await press(phone, "拍材料")
    await enter(phone, "页眉", "证据 4：租约")
    await hold()
    await choose(phone, [photographOf("第一页")])
    await reads(phone, "前面选的图片还在读取…")
    await phone.goBack()
    // The next page takes over the header.
    await press(phone, "拍材料")
    await phone.getByText("前面选的图片还在读取…").waitFor({ state: "detached" })
    await handOut()
    await phone.getByText(/^给「溪午书店.*」的图片还没生成 PDF$/).waitFor()

    // These photographs do not get the header that she has written for another client.
    await phone.goBack()
    await phone.goBack()
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await press(phone, "拍材料")
    await enter(phone, "页眉", "证据 3：结婚证")
    await press(phone, "继续")
    await phone.getByRole("button", { name: /^溪午书店.*存进案件产出/ }).waitFor()
    await expect.poll(() => phone.getByRole("textbox", { name: "页眉" }).inputValue()).toBe("")
  }
)

journeyOnBoth(
  "photographs that a cloud drive hands out while a PDF is made are in the next one, together with the others",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { breakComputer } = consoleOf(sandbox)
    const { handOut, hold } = await lateFilesOf(phone)
    await signInAndPair(phone, sandbox, computer)
    await openImages(phone)
    await choose(phone, [photographOf("欠条")])
    await reads(phone, "预览和生成用同一套排版")
    await hold()
    await choose(phone, ["收条", "借条"].map(photographOf))
    await press(phone, "下一步：看看排版")
    await breakComputer(computer!, { call: EXPORT, as: "slow", delayMs: 3000 })
    await press(phone, "生成 PDF")
    await phone.getByText("生成期间请别离开这一页。").waitFor()
    await handOut()
    await phone.getByText(/^1 页 · 已存进/).waitFor()
    await breakComputer(computer!)
    await phone.goBack()
    await reads(phone, "预览和生成用同一套排版")
    await press(phone, "下一步：看看排版")
    await press(phone, "生成 PDF")
    await phone.getByText(/^2 页 · 已存进/).waitFor()
  }
)

journeyOnBoth(
  "photographs whose computer falls asleep on the way go on by themselves once it is back",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { breakComputer, setAwake } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, computer)
    await openImages(phone)
    await breakComputer(computer!, { call: "veskora.attachments.appendChunk", as: "slow", delayMs: 3000 })
    await choose(phone, ["第一页", "第二页", "第三页"].map(photographOf))
    await phone.getByText("上传 0%").first().waitFor()
    await setAwake(computer!, false)
    await reads(phone, "还有图片等着处理，连上电脑后自动继续")
    await breakComputer(computer!)
    await setAwake(computer!, true)
    await phone.getByText("预览和生成用同一套排版").waitFor({ timeout: 60_000 })
    await phone.getByText(/张没能处理/).waitFor({ state: "detached" })
  }
)

journeyOnBoth(
  "photographs outlast the way back and the app, and stay with the case that they were taken for",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 溪午书店/ }).click()
    await press(phone, "拍材料")
    await choose(phone, [photographOf("第一页"), photographOf("第二页")])
    await phone.getByRole("button", { name: "第 1 个素材，第一页.png" }).click()
    await press(phone, "后移")
    await enter(phone, "页眉", "证据 3：租赁合同")
    await phone.goBack()
    await untilKept(phone)
    await phone.goto(sandbox.app)

    await openImages(phone)
    await phone.getByText(/^给「溪午书店.*」的图片还没生成 PDF$/).waitFor()
    await press(phone, "继续")
    await phone.getByRole("button", { name: "第 2 个素材，第一页.png" }).waitFor()
    await press(phone, "下一步：看看排版")
    await press(phone, "生成 PDF")
    await phone.getByText(/已存进「溪午书店/).waitFor()
    await reads(phone, "证据3-租赁合同.pdf")
    await press(phone, "再处理一组")
    await phone.getByRole("button", { name: /^溪午书店/ }).waitFor()
    await phone.getByText(/还没生成 PDF$/).waitFor({ state: "detached" })
    // The case is not said to be on another computer because none can be reached.
    await phone.context().setOffline(true)
    await reads(phone, "当前处于离线状态，连上后才能处理图片。")
    await phone.getByRole("button", { name: /^溪午书店.*存进案件产出/ }).waitFor()
  }
)

journeyOnBoth(
  "what is photographed for a case whose computer makes no PDF goes into no other client's case",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await pairAnother(phone, sandbox, sandbox.computers[1]!)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 松庭茶业/ }).click()
    await press(phone, "拍材料")
    await choose(phone, [photographOf("第一页")])
    await reads(phone, "先选一个存放的案件")
    await phone.goBack()
    await press(phone, "拍材料")
    await phone.getByText(/^给「松庭茶业.*」的图片还没生成 PDF$/).waitFor()
  }
)

journeyOnBoth(
  "a PDF is for the client whose papers are in it, also if they are added after a look at the layout and after a break",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openImages(phone)
    await choose(phone, [photographOf("第一页")])
    await reads(phone, "预览和生成用同一套排版")
    // The app proposes the case that was worked on last.
    await phone.getByRole("button", { name: /^(?!许青棠).*存进案件产出/ }).waitFor()
    await press(phone, "下一步：看看排版")
    await reads(phone, "第 1 页 / 共 1 页")
    await phone.goBack()
    await phone.goBack()
    await openImages(phone)
    await press(phone, "继续")
    await press(phone, "添加素材")
    await press(phone, "案件里的图片")
    await phone.getByRole("button", { name: /^许青棠/ }).click()
    await phone.getByRole("button", { name: /^证据/ }).click()
    await phone.getByRole("button", { name: /^病历第一页/ }).click()
    await phone.getByRole("button", { name: /^许青棠.*存进案件产出/ }).waitFor()
  }
)

journeyOnAndroidAlone(
  "photographs stay with their client when a link leads to another one's case, where she photographs papers, too",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    await signInAndPair(phone, sandbox, computer)
    await openImages(phone)
    await phone.getByRole("button", { name: /存进案件产出/ }).click()
    await phone.getByRole("button", { name: /^沈采薇/ }).click()
    await choose(phone, ["结婚证", "户口本", "房产证"].map(photographOf))
    await reads(phone, "预览和生成用同一套排版")
    await press(phone, "下一步：看看排版")
    await reads(phone, "第 1 页 / 共 2 页")
    const openCase = (name: string) =>
      phone.followLink(`cases/${computer!.environmentId}/${encodeURIComponent(name)}`)
    openCase("房屋租赁-溪午书店")
    await phone.getByRole("button", { name: "拍材料" }).click()
    await phone.getByRole("button", { name: /^溪午书店.*存进案件产出/ }).waitFor()
    await phone.getByText(/^给「沈采薇.*」的图片还没生成 PDF$/).waitFor()
    await choose(phone, [photographOf("租约")])
    await reads(phone, "预览和生成用同一套排版")
    await phone.goBack()
    await phone.getByRole("button", { name: "拍材料" }).waitFor()
    // The computer still has the images of the divorce, though it was told to forget those of the tenancy.
    const { breakComputer, countFromNow, toldLast } = consoleOf(sandbox)
    const sentAgain = await countFromNow("veskora.images.prepare")
    await phone.goBack()
    await reads(phone, "第 1 页 / 共 2 页")
    await phone.getByText(/^存进「沈采薇/).waitFor()
    expect(await sentAgain()).toBe(0)

    // An image that is added on another screen is in the PDF, too, which is not made before the computer has that image.
    openCase("离婚-沈采薇")
    await phone.getByRole("button", { name: "拍材料" }).click()
    await press(phone, "继续")
    await breakComputer(computer!, { call: "veskora.images.prepare", as: "slow", delayMs: 2000 })
    await choose(phone, [photographOf("出生证")])
    await phone.getByRole("button", { name: "第 4 个素材，出生证.png" }).waitFor()
    await phone.goBack()
    await phone.getByRole("button", { name: "拍材料" }).waitFor()
    await phone.goBack()
    await reads(phone, "还有图片在上传或分析，请稍等")
    await phone.getByRole("button", { name: "生成 PDF", disabled: false }).click()
    await phone.getByText(/^2 页 · 已存进「沈采薇/).waitFor()
    expect((await toldLast(EXPORT)).items).toHaveLength(4)
    await breakComputer(computer!)
    await phone.goBack()
    // What the lawyer changes after the PDF was made is for the next PDF.
    await phone.getByRole("button", { name: "第 1 个素材，结婚证.png" }).click()
    await press(phone, "后移")
    await untilKept(phone)
    await phone.goBack()

    // The images of the tenancy are newer, but not for this case.
    openCase("离婚-沈采薇")
    await phone.getByRole("button", { name: "拍材料" }).click()
    await phone.getByText(/^给「沈采薇.*」的图片还没生成 PDF$/).waitFor()
    // The images that were left are sent again later, so the computer keeps nothing for them.
    expect(await toldLast("veskora.images.release")).toEqual({})
  }
)

journeyOnAndroidAlone(
  "a PDF that is finished while she photographs papers for another client is shown once she is back",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { switchOn } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, computer)
    const beginPdf = async (first: string) => {
      await choose(phone, [first, "第二页", "第三页", "第四页", "第五页"].map(photographOf))
      await press(phone, "下一步：看看排版")
      await switchOn(computer!, "images-halted")
      await press(phone, "生成 PDF")
      await reads(phone, "第 1 / 3 页")
      phone.followLink(`cases/${computer!.environmentId}/${encodeURIComponent("房屋租赁-溪午书店")}`)
      await phone.getByRole("button", { name: "拍材料" }).click()
      await reads(phone, "电脑还在生成 PDF")
    }
    const goBackToFirst = async () => {
      await phone.goBack()
      await phone.getByRole("button", { name: "拍材料" }).waitFor()
      await phone.goBack()
    }
    await openImages(phone)
    await beginPdf("户口本")
    await switchOn(computer!)
    await phone.getByText("电脑还在生成 PDF").waitFor({ state: "detached" })
    await goBackToFirst()
    await reads(phone, "户口本.pdf")

    // This time the lawyer is back before the PDF is finished.
    await press(phone, "再处理一组")
    await beginPdf("房产证")
    await goBackToFirst()
    await reads(phone, "第 1 / 3 页")
    await switchOn(computer!)
    await reads(phone, "房产证.pdf")
  }
)

journeyOnAndroidAlone(
  "a PDF is made also if she photographs papers for another client before the computer has begun with it",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { breakComputer } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, computer)
    await openImages(phone)
    await choose(phone, [photographOf("结婚证")])
    await press(phone, "下一步：看看排版")
    await breakComputer(computer!, { call: "veskora.case.materials", as: "slow", delayMs: 4000 })
    await press(phone, "生成 PDF")
    phone.followLink(`cases/${computer!.environmentId}/${encodeURIComponent("房屋租赁-溪午书店")}`)
    await phone.getByRole("button", { name: "拍材料" }).click()
    await choose(phone, [photographOf("租约")])
    await reads(phone, "预览和生成用同一套排版")
    await phone.goBack()
    await phone.getByRole("button", { name: "拍材料" }).waitFor()
    await phone.goBack()
    await reads(phone, "结婚证.pdf")
    await breakComputer(computer!)
  }
)

journeyOnAndroidAlone(
  "photographs do not wait for a computer that she removes meanwhile, but are offered again",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { breakComputer } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, computer)
    await openImages(phone)
    await breakComputer(computer!, { call: "veskora.attachments.appendChunk", as: "slow", delayMs: 3000 })
    await choose(phone, ["第一页", "第二页"].map(photographOf))
    await phone.getByText("上传 0%").first().waitFor()
    phone.followLink("connections")
    await phone.getByRole("button", { name: /办公室电脑/ }).click()
    await press(phone, "移除电脑")
    await press(phone, "移除")
    await phone.getByText(/^尚未连接电脑/).waitFor()
    await phone.goBack()
    await reads(phone, "2 张都留在手机上，不用重拍")
    await breakComputer(computer!)
  }
)

journeyOnBoth("what a PDF leaves out is offered again", async ({ phone, sandbox }) => {
  const [computer] = sandbox.computers
  const { breakComputer } = consoleOf(sandbox)
  await signInAndPair(phone, sandbox, computer)
  await openImages(phone)
  await choose(phone, [photographOf("第一页")])
  await reads(phone, "预览和生成用同一套排版")
  await breakComputer(computer!, {
    call: "veskora.attachments.beginUpload",
    as: "refuse",
    message: "电脑正忙"
  })
  await choose(phone, [photographOf("第二页"), photographOf("第三页")])
  await phone.getByRole("button", { name: "第 3 个素材，第三页.png，电脑正忙" }).waitFor()
  // The computer has lost the images by a restart. The phone sends them again by itself.
  await breakComputer(computer!, {
    call: EXPORT,
    as: "refuse",
    message: "图片已过期，请重新添加。",
    times: 1
  })
  await press(phone, "下一步：看看排版")
  await press(phone, "生成 PDF")
  await phone.getByText(/^有 2 张没能处理，不在这份 PDF 里/).waitFor()
  await press(phone, "再处理一组")
  await reads(phone, "2 张都留在手机上，不用重拍")
  await press(phone, "继续")
  await reads(phone, "预览和生成用同一套排版")
})

journeyOnBoth("a PDF is made once, though nobody hears of it", async ({ phone, sandbox }) => {
  const [computer] = sandbox.computers
  const { breakComputer, countFromNow, switchOn } = consoleOf(sandbox)
  await signInAndPair(phone, sandbox, computer)
  const exports = await countFromNow(EXPORT)
  const begin = async (...names: ReadonlyArray<string>) => {
    await choose(phone, names.map(photographOf))
    await press(phone, "下一步：看看排版")
    await press(phone, "生成 PDF")
  }
  await openImages(phone)
  await switchOn(computer!, "images-halted")
  await begin("微信记录", "第二页", "第三页", "第四页", "第五页")
  await reads(phone, "第 1 / 3 页")
  await phone.goto(sandbox.app)
  await openImages(phone)
  // She is asked only once the computer has finished: the question names the file that it makes.
  await reads(phone, "电脑还在生成 PDF")
  await switchOn(computer!)
  await phone.getByText(/案件里新有「微信记录.*\.pdf」，先看看是不是它。/).waitFor()
  await decide(phone, "已经有了")
  await phone.getByText(/^PDF 可能已经生成/).waitFor({ state: "detached" })

  // The same without a restart of the app, and with a computer that does not list the files of the case.
  await breakComputer(
    computer!,
    { call: EXPORT, as: "drop-after" },
    { call: "veskora.case.materials", as: "refuse" }
  )
  await begin("借条")
  await press(phone, "知道了")
  await reads(phone, "PDF 可能已经生成，先看看案件材料")
  await reads(phone, "先确认上次的 PDF 做好了没有")
  await breakComputer(computer!)
  await press(phone, "添加素材")
  await phone.getByText(/ 生成 · 在线$/).waitFor()
  await phone.keyboard.press("Escape")
  await decide(phone, "再生成一次")
  await press(phone, "下一步：看看排版")
  await press(phone, "生成 PDF")
  await reads(phone, "借条 2.pdf")
  expect(await exports()).toBe(3)
})
