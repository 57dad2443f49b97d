import { journeyOnAndroidAlone } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { photographOf } from "./kit/photograph.ts"
import { toMainTabs } from "./kit/places.ts"
import { press, reads } from "./kit/touch.ts"

journeyOnAndroidAlone(
  "who refused the camera or the microphone is asked again, and led to the settings once nothing else helps",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openConversations(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    const photograph = async () => {
      await press(phone, "添加附件")
      await press(phone, "拍照")
    }
    phone.access.camera = "unasked"
    await photograph()
    await press(phone, "不允许")
    await reads(phone, "允许使用相机后即可拍照。")
    await press(phone, "知道了")
    await photograph()
    await press(phone, "不允许")
    await press(phone, "打开设置")
    phone.access.camera = "allowed"
    phone.comeBack()
    const camera = phone.waitForEvent("filechooser")
    await photograph()
    await (await camera).setFiles(photographOf("现场"))
    await phone.getByRole("button", { name: /^移除/ }).waitFor()

    await toMainTabs(phone)
    phone.access.microphone = "refused for good"
    const speak = async () => {
      await press(phone, "新建")
      await phone.getByRole("menuitem", { name: "记一笔" }).click()
    }
    await speak()
    await press(phone, "打开设置")
    phone.access.microphone = "allowed"
    phone.comeBack()
    await speak()
    await reads(phone, "00:01")
    await press(phone, "停下")

    phone.access.camera = "refused for good"
    await phone.goto(`${sandbox.app}/connections/new?mode=scan_qr`)
    await press(phone, "允许使用相机")
    await press(phone, "打开设置")
    phone.access.camera = "allowed"
    phone.comeBack()
    await phone.getByText("需要相机权限才能扫描二维码").waitFor({ state: "detached" })
  }
)
