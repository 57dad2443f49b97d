import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs"
import { createRequire } from "node:module"
import * as path from "node:path"
import type { Page } from "playwright-core"
import { buildApp } from "./buildApp.ts"
import { openBrowser } from "./chromium.ts"
import { openAndroidApp } from "./lookAtAndroid.ts"
import { signInAndPairOverRelay } from "../journeys/kit/pairing.ts"
import { runSandbox } from "../journeys/kit/runSandbox.ts"

// Opens every screen that a link can open, with the sandbox's cases, and writes one page with all the pictures and
// with what a screen reader's user would stumble over. Words after the command name the routes to look at. With
// "--android", each screen is also shown as the app for Android asks the phone to draw it.

const FOLDER = path.join(import.meta.dirname, "../.cache/look")

const SIZES = { phone: [390, 844], tablet: [820, 1180], desktop: [1280, 800] } as const
const SCHEMES = ["light", "dark"] as const

const ANDROID_SIZES = { phone: [390, 844], "small-phone": [360, 640], tablet: [820, 1180] } as const

const AXE = readFileSync(createRequire(import.meta.url).resolve("axe-core/axe.min.js"), "utf8")

interface Stumble {
  readonly help: string
  readonly nodes: ReadonlyArray<{ readonly html: string }>
}

interface Look {
  readonly name: string
  readonly address: string
  readonly pictures: Array<string>
  readonly stumbles: ReadonlyArray<Stumble>
}

type Samples = Readonly<Record<string, string>>

/** What stands in place of the parameters of an address, as a lawyer comes by it. A name that is not here shows the screen at a loss. */
const samplesFrom = async (page: Page, home: string): Promise<Samples> => {
  const follow = async (from: string, button: RegExp, to: RegExp): Promise<Samples> => {
    if (from !== "") await page.goto(home + from)
    await page.getByRole("button", { name: button }).first().click()
    await page.waitForURL(to)
    return to.exec(page.url())!.groups!
  }
  const thread = await follow("", /^利息能主张到哪里/, /threads\/(?<environmentId>.+?)\/(?<threadId>[^/?]+)/)
  const ofCase = await follow("/cases", /周砚秋诉贺临川/, /cases\/.+?\/(?<projectId>[^/?]+)/)
  const review = await follow("/tools/contract-review", /^设备采购合同/, /review\/.+?\/(?<runId>[^/?]+)/)
  const finding = await follow("", /^高风险/, /finding\/(?<findingId>[^/?]+)/)
  await page.goto(`${home}/chat`)
  await page.getByRole("textbox", { name: "消息" }).fill("民间借贷的利息有没有上限？")
  const quick = await follow("", /^发送$/, /quick\/(?<conversationId>[^/?]+)/)
  return { ...thread, ...ofCase, ...review, ...finding, ...quick, scene: "interest", fullPath: "起诉状.md" }
}

/** Screens that show much more with a query, or something else with each. */
const QUERIES: Readonly<Record<string, ReadonlyArray<readonly [name: string, query: string]>>> = {
  MainTabs: ["workbench", "cases", "chats", "tools"].map((tab) => [`MainTabs-${tab}`, `?tab=${tab}`]),
  CaseThreads: ["overview", "files", "threads"].map((tab) => [`CaseThreads-${tab}`, `?tab=${tab}`]),
  ThreadFile: [["ThreadFile", "?fullPath=:fullPath"]],
  ContractReviewCase: ["case_file", "upload"].map((mode) => [
    `ContractReviewCase-${mode}`,
    `?environmentId=:environmentId&mode=${mode}`
  ]),
  ContractReviewCaseFiles: [
    ["ContractReviewCaseFiles", "?environmentId=:environmentId&projectId=:projectId"]
  ],
  ImageProcessingCase: [["ImageProcessingCase", "?environmentId=:environmentId&mode=store"]],
  ImageProcessingCaseFiles: [
    ["ImageProcessingCaseFiles", "?environmentId=:environmentId&projectId=:projectId"]
  ],
  NewTaskDraft: [["NewTaskDraft", "?environmentId=:environmentId&projectId=:projectId"]],
  Steward: [
    ["Steward", ""],
    ["Steward-ofCase", "?environmentId=:environmentId&projectId=:projectId"]
  ]
}

const routesOf = async (page: Page, home: string) => {
  await page.goto(`${home}?routes`)
  await page.getByRole("link").first().waitFor()
  const found = await page
    .getByRole("link")
    .evaluateAll((all) =>
      all.map((link) => ({ name: link.textContent, address: link.getAttribute("href")! }))
    )
  const wanted = process.argv.slice(2).filter((word) => !word.startsWith("--"))
  return wanted.length === 0 ? found : found.filter(({ name }) => wanted.includes(name))
}

/** Until nothing has moved for a moment; what goes on moving is not waited for. */
const settled = async (page: Page) => {
  await page.waitForLoadState("networkidle")
  await page.waitForTimeout(400)
}

const stumblesOf = async (page: Page): Promise<ReadonlyArray<Stumble>> => {
  await page.evaluate(AXE)
  return page.evaluate(async () => {
    const { axe } = window as unknown as {
      axe: { run: (options: object) => Promise<{ violations: ReadonlyArray<Stumble> }> }
    }
    // A name joins with commas what stands apart on the screen, and leaves out badges. This rule takes both for faults.
    const rules = { "label-content-name-mismatch": { enabled: false } }
    return (await axe.run({ rules })).violations.map(({ help, nodes }) => ({
      help,
      nodes: nodes.map(({ html }) => ({ html }))
    }))
  })
}

const chooseTextSize = async (page: Page, home: string, size: string) => {
  await page.goto(`${home}?gallery`)
  await page.getByRole("radio", { name: size, exact: true }).click()
  await page.getByText("已保存", { exact: true }).waitFor()
}

const text = (value: string) => value.replaceAll("&", "&amp;").replaceAll("<", "&lt;")

const pageOf = (looks: ReadonlyArray<Look>) => `<!doctype html>
<html lang="zh-CN"><meta charset="utf-8"><title>梧岚</title>
<style>
  body { font: 15px/1.5 system-ui; margin: 24px; background: #f4f4f5; color: #18181b }
  section { margin-bottom: 40px } h2 { margin: 0 } small { color: #52525b }
  .pictures { display: flex; gap: 12px; align-items: start; overflow-x: auto; padding: 12px 0 }
  img { height: 420px; border-radius: 8px; box-shadow: 0 1px 4px #0003 }
  code { font-size: 12px }
</style>
${looks
  .map(
    ({
      address,
      name,
      pictures,
      stumbles
    }) => `<section id="${name}"><h2>${name}</h2><small>${text(address)}</small>
<div class="pictures">${pictures.map((file) => `<a href="${file}"><img loading="lazy" src="${file}" alt="${file}"></a>`).join("")}</div>
${stumbles.map(({ help, nodes }) => `<p>${text(help)} (${nodes.length})<br><code>${text(nodes[0]?.html.slice(0, 300) ?? "")}</code></p>`).join("")}
</section>`
  )
  .join("\n")}
</html>`

const app = await buildApp()
const { ready, stop } = await runSandbox(app)
const browser = await openBrowser()
try {
  rmSync(FOLDER, { recursive: true, force: true })
  mkdirSync(FOLDER, { recursive: true })
  const page = await browser.newPage({
    viewport: { width: 390, height: 844 },
    locale: "zh-CN",
    timezoneId: "Asia/Shanghai"
  })
  await page.goto(ready.app)
  await signInAndPairOverRelay(page, ready)
  const samples = await samplesFrom(page, ready.app)
  const routes = (await routesOf(page, ready.app)).flatMap(({ address, name: route }) =>
    (QUERIES[route] ?? [[route, ""]]).map(([name, query]) => ({
      name,
      address: (address + query).replace(
        /(?<=[/=]):(\w+)/g,
        (_, parameter: string) => samples[parameter] ?? "unknown"
      )
    }))
  )

  const looks = new Map<string, Look>()
  const picture = async (name: string, look: string, from: Pick<Page, "screenshot"> = page) => {
    const file = `${name}-${look}.png`
    await from.screenshot({ path: path.join(FOLDER, file) })
    looks.get(name)?.pictures.push(file)
  }
  for (const { address, name } of routes) {
    await page.setViewportSize({ width: 390, height: 844 })
    await page.emulateMedia({ colorScheme: "light" })
    await page.goto(address)
    await settled(page)
    looks.set(name, {
      name,
      address: new URL(address).pathname,
      pictures: [],
      stumbles: await stumblesOf(page)
    })
    for (const [size, [width, height]] of Object.entries(SIZES)) {
      await page.setViewportSize({ width, height })
      for (const colorScheme of SCHEMES) {
        await page.emulateMedia({ colorScheme })
        await page.waitForTimeout(150)
        await picture(name, `${size}-${colorScheme}`)
      }
    }
  }
  await page.setViewportSize({ width: 390, height: 844 })
  await page.emulateMedia({ colorScheme: "light" })
  await chooseTextSize(page, ready.app, "22")
  for (const { address, name } of routes) {
    await page.goto(address)
    await settled(page)
    await picture(name, "largest-text")
  }
  if (process.argv.includes("--android")) {
    const android = await openAndroidApp(browser, ready, FOLDER)
    for (const { address, name } of routes) {
      for (const [size, [width, height]] of Object.entries(ANDROID_SIZES)) {
        for (const colorScheme of SCHEMES) {
          await android.open(address, { width, height, colorScheme })
          await picture(name, `android-${size}-${colorScheme}`, android)
        }
      }
    }
    await android.chooseLargestText()
    for (const { address, name } of routes) {
      await android.open(address, { width: 390, height: 844, colorScheme: "light" })
      await picture(name, "android-largest-text", android)
    }
    android.close()
  }
  const result = path.join(FOLDER, "index.html")
  writeFileSync(result, pageOf([...looks.values()]))
  const stumbles = [...looks.values()].filter((look) => look.stumbles.length > 0)
  console.log(`${looks.size} screens: ${result}`)
  for (const { name, stumbles: found } of stumbles) {
    console.log(`  ${name}: ${found.map(({ help, nodes }) => `${help} (${nodes.length})`).join("; ")}`)
  }
} finally {
  await browser.close()
  await stop()
}
