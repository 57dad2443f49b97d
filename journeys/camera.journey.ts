import { readdirSync } from "node:fs"
import * as path from "node:path"
import { expect } from "vitest"
import type { AnyPhone, ChosenFile } from "./kit/anyPhone.ts"
import { journeyOnAndroidAlone } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { photographOf } from "./kit/photograph.ts"
import { openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { signInAlone } from "./kit/signingIn.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const openCamera = async (phone: AnyPhone, button = "拍照") => {
  const camera = phone.waitForEvent("filechooser")
  await press(phone, button)
  return camera
}

/** Takes a photograph while the system ends the app. The app starts again when the camera closes. */
const photographAcross = async (phone: AnyPhone, app: string, button?: string) => {
  const camera = await openCamera(phone, button)
  await phone.goto(app)
  await camera.setFiles(photographOf("现场"))
  await reads(phone, "刚才拍的照片还在，已放回原处")
}

journeyOnAndroidAlone(
  "what is photographed while the system ends the app is there where it was wanted",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    const photographAcrossEnd = (button?: string) => photographAcross(phone, sandbox.app, button)
    const openConversation = async () => {
      await openConversations(phone)
      await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
      await phone.getByRole("textbox", { name: "消息" }).waitFor()
    }
    await openConversation()
    await press(phone, "添加附件")
    await photographAcrossEnd()
    await openConversation()
    await phone.getByRole("button", { name: /^移除 照片 [-\d]+ [.\d]+\.png$/ }).waitFor()

    await phone.goto(sandbox.app)
    await phone.getByRole("tab", { name: "会话" }).click()
    await press(phone, "添加附件")
    await photographAcrossEnd()
    await openConversations(phone)
    await phone
      .getByRole("button", { name: /1 个附件/ })
      .first()
      .waitFor()

    const openReview = async () => {
      await openTab(phone, "工具")
      await phone.getByRole("button", { name: /^合同快审/ }).click()
    }
    await openReview()
    await phone.getByRole("button", { name: /^审一份合同/ }).click()
    await photographAcrossEnd()
    await openReview()
    await reads(phone, "1 页都留在手机上，不用重拍")

    // From a series of photographs, none is lost.
    await phone.goto(sandbox.app)
    const openImages = async () => {
      await openTab(phone, "工具")
      await phone.getByRole("button", { name: /^拍卷转 PDF/ }).click()
    }
    await openImages()
    await press(phone, "添加素材")
    await (await openCamera(phone)).setFiles(photographOf("第一页"))
    await photographAcrossEnd("再拍一页")
    await openImages()
    await reads(phone, "2 张都留在手机上，不用重拍")
    await press(phone, "继续")
    await phone.getByText(/^2 个素材/).waitFor()
  }
)

const openConversation = async (phone: AnyPhone) => {
  await openConversations(phone)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
}

journeyOnAndroidAlone(
  "what is photographed is there also if the system has closed the window behind the camera alone",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openConversation(phone)
    await press(phone, "添加附件")
    const camera = await openCamera(phone)
    phone.closeWindow()
    await camera.setFiles(photographOf("现场"))
    await openConversation(phone)
    await phone.getByRole("button", { name: /^移除 照片 [-\d]+ [.\d]+\.png$/ }).waitFor()
    await phone.getByRole("button", { name: "不再等待" }).waitFor({ state: "detached" })

    // What is chosen from the library is lost. She is told, and chooses again.
    await press(phone, "添加附件")
    const lost = await openCamera(phone, "照片")
    phone.closeWindow()
    await lost.setFiles(photographOf("借条"))
    await reads(phone, "手机没有把结果交回梧岚，请再试一次。")
    await press(phone, "知道了")
    await openConversation(phone)
    await press(phone, "添加附件")
    await (await openCamera(phone, "照片")).setFiles(photographOf("借条"))
    await phone.getByRole("button", { name: "移除 借条.png" }).waitFor()
  }
)

journeyOnAndroidAlone(
  "what is photographed is there once, also if the app ends just after the camera has closed",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openConversation(phone)
    await press(phone, "添加附件")
    await (await openCamera(phone)).setFiles(photographOf("现场"))
    // The app has received the photograph, but has had no time to do anything with it.
    await phone.waitForTimeout(0)
    await phone.goto(sandbox.app)
    for (const _ of ["put back", "kept"]) {
      await openConversation(phone)
      await phone.getByRole("button", { name: /^移除 照片/ }).waitFor()
      expect(await phone.getByRole("button", { name: /^移除/ }).count()).toBe(1)
      await untilKept(phone)
      await phone.goto(sandbox.app)
    }
  }
)

journeyOnAndroidAlone("whoever waits in vain for a file writes on without it", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await openConversation(phone)
  await press(phone, "添加附件")
  const late = await openCamera(phone, "照片")
  await press(phone, "不再等待")
  await enter(phone, "消息", "照片回头再发")
  await phone.getByRole("button", { name: "发送", exact: true, disabled: false }).waitFor()
  await late.setFiles(photographOf("借条"))
  await press(phone, "添加附件")
  await (await openCamera(phone, "照片")).setFiles(photographOf("收条"))
  await phone.getByRole("button", { name: "移除 收条.png" }).waitFor()
  expect(await phone.getByRole("button", { name: /^移除/ }).count()).toBe(1)
})

journeyOnAndroidAlone("the same for a question to the phone's own assistant", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  const openQuestion = () => phone.getByRole("tab", { name: "会话" }).click()
  await openQuestion()
  await press(phone, "添加附件")
  await photographAcross(phone, sandbox.app)
  await openQuestion()
  await reads(phone, "发送时识别")
})

journeyOnAndroidAlone(
  "what is added to a waiting task goes out with all that it had, also if its screen or the app ends first",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { setAwake, toldLast } = consoleOf(sandbox)
    const button = (name: RegExp) => phone.getByRole("button", { name })
    await signInAndPair(phone, sandbox, office)
    await button(/^利息能主张到哪里/).waitFor()
    await setAwake(office, false)
    await phone.getByText(/显示的是/).waitFor()
    await press(phone, "新会话")
    await phone.getByRole("button", { name: /^选择案件|^案件：/ }).click()
    await phone
      .getByRole("button", { name: /林知夏/ })
      .last()
      .click()
    await enter(phone, "消息", "核对这些借条")
    await press(phone, "添加附件")
    await (await openCamera(phone, "照片")).setFiles(photographOf("借条"))
    await button(/^移除 借条/).waitFor()
    await press(phone, "排队")
    await reads(phone, "待发送")

    await press(phone, "添加附件")
    const late = await openCamera(phone, "照片")
    await press(phone, "返回上一级")
    await reads(phone, "附件还没读完，读完后任务才会发出")
    await late.setFiles(photographOf("收条"))
    const open = async () => {
      await openConversations(phone)
      await press(phone, "1 个待发送任务")
      await press(phone, "核对这些借条")
      await button(/^移除 收条/).waitFor()
    }
    await open()
    await press(phone, "添加附件")
    await photographAcross(phone, sandbox.app)
    await open()
    await press(phone, "返回上一级")
    await setAwake(office, true)
    const told = async () => (await toldLast("orchestration.dispatchCommand thread.turn.start"))?.message
    await expect.poll(told).toMatchObject({
      text: "核对这些借条",
      attachments: [{ name: "借条.png" }, { name: "收条.png" }, { name: expect.stringMatching(/^照片/) }]
    })
  }
)

journeyOnAndroidAlone(
  "neither a film that is too large nor photographs without room fill the phone",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openConversations(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    const refused = async (files: Array<ChosenFile>, reason: string) => {
      await press(phone, "添加附件")
      const gallery = phone.waitForEvent("filechooser")
      await press(phone, "照片")
      await (await gallery).setFiles(files)
      await reads(phone, reason)
      await decide(phone, "知道了")
      const copies = path.join(phone.storage.folderOf("cache"), "ImagePicker")
      await expect
        .poll(() =>
          readdirSync(copies, { recursive: true }).filter((name) => /\.(?:mp4|png)$/.test(`${name}`))
        )
        .toEqual([])
    }
    const film = { name: "录像.mp4", mimeType: "video/mp4", buffer: Buffer.alloc(50 * 1024 * 1024 + 1) }
    await refused([film], "文件太大，最多 50 MB：录像.mp4")
    phone.roomForPictures = 1
    await refused([photographOf("借条"), photographOf("收据")], "存储空间不足，请腾出一些空间后再试。")
  }
)

journeyOnAndroidAlone(
  "whoever chooses more photographs than a message takes is told which are missing, also on an older phone",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    phone.systemVersion = 31
    phone.restart()
    await openConversations(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await press(phone, "添加附件")
    const gallery = phone.waitForEvent("filechooser")
    await press(phone, "照片")
    await (await gallery).setFiles([..."一二三四五六七八九十"].map(photographOf))
    await reads(phone, "每条消息最多可添加 8 个附件。没有添加：九.png、十.png。")
  }
)
