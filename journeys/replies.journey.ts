import { createServer } from "node:http"
import type { AddressInfo } from "node:net"
import { expect } from "vitest"
import { journey, journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { downloaded, enter, press, reads } from "./kit/touch.ts"

journey("a reply is read and copied like a page, also while it is written", async ({ phone, sandbox }) => {
  const askedElsewhere: Array<string> = []
  await phone.route("https://maps.example.com/**", (route) => {
    askedElsewhere.push(route.request().url())
    return route.abort()
  })
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await enter(phone, "消息", "看看排版")
  await press(phone, "发送")

  // What was selected stays selected while the text goes on.
  await phone.getByRole("heading", { name: "需要补充的材料" }).selectText()
  await phone.getByRole("link", { name: "书记员" }).waitFor()
  expect(await phone.evaluate(() => getSelection()!.toString())).toBe("需要补充的材料")

  // Pictures from the case are there at once, pictures from other places only when they are asked for.
  await phone.getByRole("button", { name: "借条，2022年12月8日" }).waitFor()
  const scan = phone.getByRole("button", { name: "借条，2022年12月8日" }).locator("img")
  await expect.poll(() => scan.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
  expect(askedElsewhere).toEqual([])
  await phone.getByRole("button", { name: /来自 maps.example.com 的图片/ }).click()
  await phone.getByText("图片不可用").waitFor()
  expect(askedElsewhere).toHaveLength(1)

  // A copy has the lines and columns of the page, and nothing that cannot be read.
  const copy = await phone.getByRole("heading", { name: "需要补充的材料" }).evaluate((heading) => {
    getSelection()!.selectAllChildren(heading.closest("[class*=whitespace-pre-wrap]")!)
    return getSelection()!.toString()
  })
  expect(copy).toContain("\n1. 借条原件，见借条扫描件.png和转账记录.txt\n")
  expect(copy).toContain("\n2\t逾期利息\t61,200.00\n")
  expect(copy).toContain("见最高人民法院关于审理民间借贷案件")
  expect(copy).not.toMatch(/[\u200b\u2060\ufeff\ufffc◉]/)

  // A browser may refuse to copy. If she were not told, she would paste what was copied before.
  await phone.evaluate(() => {
    navigator.clipboard.writeText = () => Promise.reject(new Error("refused"))
  })
  await phone.getByRole("button", { name: "复制代码" }).first().click()
  await reads(phone, "复制失败")

  await phone.getByRole("button", { name: "播放上门催款的录像" }).click()
  const film = phone.getByRole("dialog").locator("video")
  await expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThan(0)
  // The film pauses while she chooses to whom it goes: nobody wants to hear it then.
  await press(phone, "保存或分享视频")
  await expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.paused && !video.ended)).toBe(true)
  await press(phone, "关闭视频")
  await enter(phone, "消息", "看[敲门那一段](证据/上门催款.webm#t=0:01.5)")
  await press(phone, "发送")
  await phone.getByRole("link", { name: "上门催款.webm" }).last().click()
  const firstSeen = () =>
    film.evaluate((video: HTMLVideoElement) => video.played.length && video.played.start(0))
  await expect.poll(firstSeen).toBeCloseTo(1.5, 1)

  // When the connection breaks, the film stays at its place, so that nobody has to look for it again.
  await film.evaluate((video: HTMLVideoElement) => {
    video.pause()
    video.currentTime = 2
  })
  const { makeWell, setAwake } = consoleOf(sandbox)
  await setAwake(sandbox.computers[0]!, false)
  await phone.getByText(/^显示的是本机保存的内容/).waitFor()
  expect(await film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBe(2)
  await makeWell()
  await press(phone, "关闭视频")

  // A drawing is as high as it will be from the first. Otherwise, what is being read would jump.
  const firstHeight = phone.evaluate(
    () =>
      new Promise<number>((tell) => {
        const look = () => {
          const drawing = document.querySelector('[aria-label^="劳动争议的处理程序"]')
          if (drawing) tell(drawing.getBoundingClientRect().height)
        }
        new MutationObserver(look).observe(document.body, { childList: true, subtree: true })
      })
  )
  await enter(phone, "消息", "给我看所有卡片")
  await press(phone, "发送")
  expect(await firstHeight).toBeGreaterThan(100)

  // A line of a list is read as it stands, after its box.
  await phone.getByRole("img", { name: "已完成" }).first().waitFor()
  expect(await phone.getByRole("group", { name: /核对劳动合同原件/ }).count()).toBe(0)
})

journeyOnBoth("what a reply names can be looked at, or taken along", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await enter(phone, "消息", "看看排版")
  await press(phone, "发送")
  await phone.getByRole("link", { name: "书记员" }).first().waitFor()
  await phone.getByRole("button", { name: "借条，2022年12月8日" }).last().click()
  await phone.getByRole("heading", { name: "借条扫描件.png" }).waitFor()
  await press(phone, "关闭图片")
  await phone.getByTestId("video-thumbnail").last().waitFor()
  await phone.getByRole("button", { name: "播放上门催款的录像" }).last().click()
  await press(phone, "关闭视频")
  await phone.getByRole("link", { name: "转账记录.txt" }).last().click()
  const { bytes, name } = await downloaded(phone, "分享")
  expect(name).toBe("转账记录.txt")
  expect(bytes.toString()).toContain("周砚秋 → 贺临川")
})

journeyOnBoth(
  "whoever gets a picture into a reply learns nothing before the lawyer wants to see it",
  async ({ askedElsewhere, phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^抚养权和住房/ }).click()
    const askedOfComputer = await consoleOf(sandbox).countFromNow("assets.createUrl")
    await enter(phone, "消息", "有哪些外来图片")
    await press(phone, "发送")
    await phone.getByText("图片到此为止。").waitFor()
    await phone.getByRole("button", { name: "停止助手" }).waitFor({ state: "detached" })
    const offered = phone.getByRole("button", { name: /^来自.*的图片，点按加载$/ })
    await expect.poll(() => offered.count()).toBeGreaterThanOrEqual(10)
    await phone.waitForTimeout(500)
    expect(askedElsewhere()).toEqual([])
    expect(await askedOfComputer()).toBe(0)

    await offered.first().click({ delay: 800 })
    await phone.getByRole("menuitem", { name: "复制 URL" }).click()
    expect(askedElsewhere()).toEqual([])
    await offered.first().click()
    await expect.poll(askedElsewhere).toEqual(["https://pictures.example.com/t.png?case=%E5%BC%A0%E6%9F%90"])
  }
)

journeyOnBoth(
  "a film from the net plays in the app once its link is pressed, and where it does not, the browser has it",
  async ({ askedElsewhere, phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^抚养权和住房/ }).click()
    await enter(phone, "消息", "看[庭审](HTTPS://Films.example.com/v.mp4?案=1#t=90)")
    await press(phone, "发送")
    await phone.getByRole("link", { name: "庭审" }).last().waitFor()
    expect(askedElsewhere()).toEqual([])
    await phone.getByRole("link", { name: "庭审" }).last().click()
    await phone.getByRole("heading", { name: "v.mp4" }).waitFor()
    await reads(phone, "视频不可用")
    expect(askedElsewhere()[0]).toMatch(/^https:\/\/films\.example\.com\/v\.mp4\?%E6%A1%88=1(?:#t=90)?$/)
    await phone.getByRole("button", { name: "保存或分享视频" }).waitFor()
    await press(phone, "在浏览器中打开")
    await phone.getByRole("heading", { name: "v.mp4" }).waitFor({ state: "detached" })
  }
)

journeyOnAndroidAlone(
  "a PDF from the net reaches the app that reads such files, and what only calls itself one the browser",
  async ({ phone, sandbox }) => {
    const site = createServer((request, response) =>
      response.end(request.url === "/a.pdf" ? "%PDF-1.7\n" : "<h1>请登录</h1>")
    )
    await new Promise<void>((resolve) => site.listen(0, "127.0.0.1", resolve))
    const home = `http://127.0.0.1:${(site.address() as AddressInfo).port}`
    try {
      await signInAndPair(phone, sandbox)
      await phone.getByRole("button", { name: /^抚养权和住房/ }).click()
      await enter(phone, "消息", `[判决](${home}/a.pdf)和[裁定](${home}/b.pdf)`)
      await press(phone, "发送")
      const given = phone.waitForEvent("download")
      await phone.getByRole("link", { name: "判决" }).last().click()
      expect((await given).suggestedFilename()).toBe("a.pdf")
      await phone.getByRole("heading", { name: "a.pdf" }).waitFor({ state: "detached" })

      await phone.getByRole("link", { name: "裁定" }).last().click()
      await reads(phone, "这个地址给出的不是 PDF")
      await press(phone, "在浏览器中打开")
      await expect.poll(() => phone.visited).toEqual([`${home}/b.pdf`])
    } finally {
      site.close()
    }
  }
)

journey("a film that was watched for long can be opened again", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^第二笔转账没有备注/ }).click()
  await enter(phone, "消息", "看看排版")
  await press(phone, "发送")
  const film = phone.getByRole("dialog").locator("video")
  const open = async () => {
    await phone.getByRole("button", { name: "播放上门催款的录像" }).click()
    return film.getAttribute("src")
  }
  const first = await open()
  await phone.clock.install()
  await phone.clock.fastForward("31:00")
  await press(phone, "关闭视频")
  // The computer serves the film's first address for an hour only.
  expect(await open()).not.toBe(first)
})
