import { chromium } from "playwright-core"
import { buildApp } from "./scripts/buildApp.ts"
import { provideChromium } from "./scripts/chromium.ts"
import { runSandbox } from "./journeys/runSandbox.ts"
const app = await buildApp()
const { ready, stop } = await runSandbox(app)
const browser = await chromium.launch({ executablePath: await provideChromium(), args: ["--no-sandbox"] })
try {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, locale: "zh-CN" })
  page.on(
    "console",
    (m) => ["error", "warning"].includes(m.type()) && console.log("console", m.text().slice(0, 300))
  )
  page.on("pageerror", (e) => console.log("pageerror", e.message))
  await page.goto(`${ready.app}?gallery`)
  await page.getByRole("radio", { name: "输入框", exact: true }).click()
  const field = page.getByRole("textbox", { name: "样例消息" })
  await field.waitFor()
  await field.scrollIntoViewIfNeeded()
  await page.waitForTimeout(500)
  await page.screenshot({ path: "/tmp/ed1.png" })

  const shot = async (n) => {
    await page.waitForTimeout(400)
    await page.screenshot({ path: `/tmp/ed${n}.png` })
  }
  await page.getByRole("button", { name: "添加附件" }).click()
  await shot(1)
  await page.getByRole("button", { name: "文件", exact: true }).click()
  await shot(2)
  await page.getByRole("button", { name: /^选择模型/ }).click()
  await shot(3)
  await page.getByRole("button", { name: "更多模型" }).click()
  await shot(4)
  await page.emulateMedia({ colorScheme: "dark" })
  await page.getByRole("button", { name: /自建网关/ }).click()
  await shot(5)
  await page.getByRole("textbox", { name: "查找模型" }).fill("glm")
  await shot(6)
} finally {
  await browser.close()
  stop()
}
