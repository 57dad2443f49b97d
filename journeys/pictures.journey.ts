import { expect } from "vitest"
import { journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair, signInAndPairOverRelay } from "./kit/pairing.ts"
import { openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { downloaded, enter, press } from "./kit/touch.ts"

// These journeys have a file of their own, so that each conversation has only one reply with this picture.
for (const [place, title, pair] of [
  ["in the office", /^利息能主张到哪里/, signInAndPair],
  ["elsewhere", /^第二笔转账没有备注/, signInAndPairOverRelay]
] as const) {
  journeyOnBoth(
    `a picture in a reply can still be seen when its computer ${place} falls asleep`,
    async ({ phone, sandbox }) => {
      await pair(phone, sandbox)
      const { breakComputer, makeWell, setAwake } = consoleOf(sandbox)
      const [computer] = sandbox.computers
      const conversation = phone.getByRole("button", { name: title })
      const picture = phone.getByRole("button", { name: "借条，2022年12月8日" }).last()
      const isShown = async () => {
        await picture.waitFor()
        await phone.getByText("正在加载图片…").waitFor({ state: "detached" })
        await phone.waitForTimeout(500)
        expect(await phone.getByText("图片不可用").count()).toBe(0)
      }
      await conversation.click()
      await enter(phone, "消息", "看看排版")
      await press(phone, "发送")
      await phone.getByRole("link", { name: "书记员" }).last().waitFor()
      await phone.getByRole("button", { name: "停止助手" }).waitFor({ state: "detached" })
      await isShown()

      // Whoever asks the computer for the picture again gets none.
      const refused = { as: "refuse", message: "文件正在使用" } as const
      const refuse = () =>
        breakComputer(
          computer!,
          { call: "assets.createUrl", ...refused },
          { call: "veskora.caseFiles.readChunk", ...refused }
        )
      await refuse()
      await picture.click()
      expect((await downloaded(phone, "保存或分享")).name).toBe("借条扫描件.png")
      await press(phone, "关闭图片")

      await setAwake(computer!, false)
      await phone.getByText(/^显示的是本机保存的内容/).waitFor()
      await isShown()
      await picture.click()
      await phone.getByRole("heading", { name: "借条扫描件.png" }).waitFor()
      expect((await downloaded(phone, "保存或分享")).name).toBe("借条扫描件.png")
      await phone.goto(sandbox.app)
      await openTab(phone, "会话")
      await press(phone, "打开侧栏")
      await conversation.click()
      await isShown()

      await refuse()
      await setAwake(computer!, true)
      await phone.getByText(/^显示的是本机保存的内容/).waitFor({ state: "detached" })
      await isShown()
      await makeWell()
    }
  )
}
