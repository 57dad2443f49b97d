import type { AnyPhone } from "./anyPhone.ts"
import { enter, press } from "./touch.ts"

/** Goes back to the main tabs, from a screen or two above them. */
export const toMainTabs = async (page: AnyPhone) => {
  const tabs = page.getByRole("tab", { name: "工具" })
  const back = page.getByRole("button", { name: "返回上一级" })
  while (!(await tabs.isVisible())) {
    await back.or(tabs).first().click()
    // A screen that leaves still has its button, and a second press would lead too far.
    await page.waitForTimeout(400)
  }
}

export const openTab = async (page: AnyPhone, name: string) => {
  await toMainTabs(page)
  await page.getByRole("tab", { name }).click()
}

export const openMe = async (page: AnyPhone) => {
  await toMainTabs(page)
  await press(page, "我的")
}

/** Goes from the first screen to the calculators. */
export const openCalculators = async (page: AnyPhone) => {
  await openTab(page, "工具")
  await page.getByRole("button", { name: /计算器$/ }).click()
}

/** Goes from the first screen to the computers, two steps away. Where there is none yet, the second step adds one. */
export const openComputers = async (page: AnyPhone) => {
  await openMe(page)
  await page
    .getByRole("button", { name: /，(?:在线|离线|连接异常|正在连接)|^添加电脑/ })
    .first()
    .click()
}

/** Goes back from the computers to the main tabs. */
export const goHome = async (page: AnyPhone) => {
  await press(page, "返回上一级")
  await press(page, "返回上一级")
}

/** Goes from the conversations to a new question in the case of this client. */
export const beginIn = async (phone: AnyPhone, client: RegExp) => {
  await press(phone, "新会话")
  await phone.getByRole("button", { name: /^选择案件|^案件：/ }).click()
  await phone.getByRole("button", { name: client }).last().click()
  await phone.getByRole("button", { name: "不关联案件" }).waitFor()
}

/** Works out a court fee, and begins a question about it. */
export const askAboutResult = async (phone: AnyPhone) => {
  await openCalculators(phone)
  await phone.getByRole("button", { name: /^诉讼费/ }).click()
  await enter(phone, "诉讼标的额", "300000")
  await press(phone, "查看明细")
  await press(phone, "问律助")
}
