import { expect } from "vitest"
import { journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { toMainTabs } from "./kit/places.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"

journeyOnBoth(
  "a lawyer decides on her way, looks after her steward and takes a document along",
  async ({ copied, phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await toMainTabs(phone)
    await phone.getByRole("button", { name: /^律助/ }).click()
    const turnTo = (page: string) => phone.getByRole("tab", { name: page, exact: true }).click()

    // On the page of the day, a deadline is added with one press, which can be taken back.
    await turnTo("今天")
    await press(phone, "加入期限：打卡汇总的质证意见")
    await phone.getByRole("button", { name: "加入期限：打卡汇总的质证意见" }).waitFor({ state: "detached" })
    await turnTo("任务")
    await decide(phone, "撤销：已办 打卡汇总的质证意见")
    await reads(phone, "今天还没有已办结的事项。")
    await phone.getByRole("switch", { name: "持续跟进：查送达进展", checked: true }).click()
    await phone.getByRole("switch", { name: "持续跟进：查送达进展", checked: false }).waitFor()

    await turnTo("文书")
    await phone.getByRole("radio", { name: "收案归档" }).click()
    await phone.getByRole("button", { name: "收案材料目录，已入卷" }).click()
    await press(phone, "复制全文")
    await reads(phone, "已复制全文")
    await expect.poll(copied).toMatch(/^借条复印件一份/)

    // The way back leads from the samples to the steward.
    await press(phone, "打开助理中心")
    await phone.getByRole("button", { name: /^全卡图鉴预览/ }).click()
    await phone.getByRole("heading", { name: "全卡图鉴", exact: true }).waitFor()
    await phone.keyboard.press("Escape")
    await turnTo("文书")

    await press(phone, "打开助理中心")
    await phone.getByRole("button", { name: /^权限与守则/ }).click()
    const isAsked = phone
      .getByRole("radiogroup", { name: "收案归档的权限" })
      .getByRole("radio", { name: "办前先问" })
    await isAsked.click()
    await expect.poll(() => isAsked.isChecked()).toBe(true)
    await press(phone, "返回，权限与守则")

    // A prepared request in which only the name of the case is missing.
    await phone.getByRole("button", { name: /^常办与提示词库/ }).click()
    await press(phone, "对照诉请列出待补强证据缺口")
    await enter(phone, "所属案子", "贺临川$&案")
    await press(phone, "发给律师助理")
    // The sheet in which the request was written may still be closing.
    await phone
      .getByText(/^对照 贺临川\$&案 的核心诉讼请求/)
      .first()
      .waitFor()
  }
)
