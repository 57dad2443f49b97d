import { expect } from "vitest"
import { journey, journeyOnBoth } from "./kit/journey.ts"
import {
  openConversations,
  pairByHand,
  phonesAt,
  signInAndPair,
  signInAndPairOverRelay
} from "./kit/pairing.ts"
import { photographOf } from "./kit/photograph.ts"
import { openMe, openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { askForCode, KNOWN_PHONE, register, signIn, signOut } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"

journeyOnBoth(
  "two lawyers share a phone, and neither sees the cases of the other",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const conversation = phone.getByRole("button", { name: /^利息能主张到哪里/ })
    const photograph = phone.getByRole("button", { name: /收据照片/ }).last()
    await signInAndPair(phone, sandbox, office!)
    await conversation.click()
    await enter(phone, "消息", "写了一半，还没发")
    await press(phone, "添加附件")
    const choosing = phone.waitForEvent("filechooser")
    await press(phone, "照片")
    await (await choosing).setFiles(photographOf("收据照片"))
    await photograph.waitFor()
    await press(phone, "返回上一级")
    await openTab(phone, "会话")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
    await openMe(phone)
    await press(phone, "退出登录")
    await phone.getByText(/还没送到电脑的内容会留在这部手机上/).waitFor()
    await press(phone, "取消")
    await signOut(phone)
    await expect.poll(() => phonesAt(sandbox, office!)).toBe(0)

    const { newPairingLink, smsCode } = consoleOf(sandbox)
    const signInAgain = async (number: string) => {
      await askForCode(phone, number)
      await enter(phone, "验证码", await smsCode(number))
      await press(phone, "登录")
    }
    const colleague = "13900003333"
    await register(phone, sandbox, colleague)
    await phone.getByRole("heading", { name: "另一个账号的电脑" }).waitFor()
    await press(phone, "退出登录")

    await signIn(phone, sandbox)
    await openConversations(phone)
    await conversation.waitFor()
    await expect.poll(() => phonesAt(sandbox, office!)).toBe(1)
    await signOut(phone)

    await signInAgain(colleague)
    await press(phone, "移除并继续")
    await reads(phone, "连上你的电脑")
    expect(await phonesAt(sandbox, office!)).toBe(0)

    // Both work with the same computer, and each finds in its conversations what she has typed herself.
    const pairAnew = async () => {
      await press(phone, "手动输入地址")
      await pairByHand(phone, await newPairingLink(office!))
      await openTab(phone, "会话")
      // The case that the other one chose for her next question is not proposed.
      await phone.getByRole("button", { name: "选择案件" }).waitFor()
      await openConversations(phone)
      await conversation.click()
    }
    await pairAnew()
    await enter(phone, "消息", "陆律师的话")
    await press(phone, "返回上一级")
    await signOut(phone)
    await signInAgain(KNOWN_PHONE)
    await press(phone, "移除并继续")
    await pairAnew()
    await reads(phone, "写了一半，还没发")
    await photograph.waitFor()
    expect(await phone.getByText("陆律师的话").count()).toBe(0)
  }
)

journey(
  "whoever finds a lawyer signed out is not asked about her conversation",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "会话")
    await press(phone, "打开侧栏")
    await phone.getByRole("tab", { name: "最近" }).click()
    await phone.getByRole("button", { name: /^第二笔转账没有备注/ }).click({ button: "right" })
    await phone.getByRole("menuitem", { name: "删除" }).click()
    const question = phone.getByText("删除会话？")
    await question.waitFor()
    await consoleOf(sandbox).expireAccountTokens()
    await phone.context().setOffline(true)
    await phone.context().setOffline(false)
    await reads(phone, "登录已过期，请重新登录。")
    await question.waitFor({ state: "detached" })
    await askForCode(phone, KNOWN_PHONE)
  }
)
