import { expect } from "vitest"
import type { ChosenFile } from "./kit/anyPhone.ts"
import { journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { longScreenshotOf } from "./kit/photograph.ts"
import { downloaded, enter, press } from "./kit/touch.ts"

journeyOnBoth("what was sent along can be read and handed on", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  const choose = async (what: "文件" | "照片", file: ChosenFile) => {
    await press(phone, "添加附件")
    const dialog = phone.waitForEvent("filechooser")
    await press(phone, what)
    await (await dialog).setFiles(file)
    await phone.getByRole("button", { name: `移除 ${file.name}` }).waitFor()
  }
  await choose("照片", longScreenshotOf("聊天记录"))
  await choose("文件", { name: "卷宗.txt", mimeType: "text/plain", buffer: Buffer.from("共一页") })
  await enter(phone, "消息", "请看这些材料")
  await phone.getByRole("button", { name: "发送", exact: true }).click({ timeout: 15_000 })
  await phone.getByText("待发送").waitFor({ state: "detached" })

  // Fitted into the screen, nobody could read a word of it.
  await phone.getByRole("button", { name: "聊天记录.png", exact: true }).click()
  await phone.getByTestId("picture-page").waitFor()
  await press(phone, "关闭图片")
  const { bytes, name } = await downloaded(phone, "打开卷宗.txt，TXT · 1 KB")
  expect([name, bytes.toString()]).toEqual(["卷宗.txt", "共一页"])
})
