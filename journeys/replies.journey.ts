import { expect } from "vitest"
import { journey, journeyOnBoth } from "./kit/journey.ts"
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

  // Pictures of the case are there, those of others only when they are asked for.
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
  expect(copy).toContain("\n2\t逾期利息\t61,250.00\n")
  expect(copy).toContain("见最高人民法院关于审理民间借贷案件")
  expect(copy).not.toMatch(/[\u200b\u2060\ufeff\ufffc◉]/)

  // A browser may refuse. Nobody should then paste what was copied before.
  await phone.evaluate(() => {
    navigator.clipboard.writeText = () => Promise.reject(new Error("refused"))
  })
  await phone.getByRole("button", { name: "复制代码" }).first().click()
  await reads(phone, "复制失败")

  await phone.getByRole("button", { name: "播放交付现金的录像" }).click()
  const film = phone.getByRole("dialog").locator("video")
  await expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThan(0)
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
  await phone.getByRole("button", { name: "播放交付现金的录像" }).last().click()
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

    await offered.first().click()
    await expect.poll(askedElsewhere).toEqual(["https://pictures.example.com/t.png?case=%E5%BC%A0%E6%9F%90"])
  }
)
