import type { Page } from "playwright-core"

type Samples = Readonly<Record<string, string | undefined>>

/**
 * Values for the parameters in addresses, found by pressing what a lawyer would press. A parameter that is missing here
 * becomes "unknown".
 */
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
  CaseFile: [["CaseFile", "?fullPath=:fullPath"]],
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

export interface Route {
  readonly name: string
  /** A parameter stands there by its name, such as ":threadId", until `waysTo` fills it in. */
  readonly address: string
}

/** All addresses that show something of the screen, with the samples in place of the parameters. */
export const waysTo = ({ address, name: route }: Route, samples: Samples): ReadonlyArray<Route> =>
  (QUERIES[route] ?? [[route, ""]]).map(([name, query]) => ({
    name,
    address: (address + query).replace(
      /(?<=[/=]):(\w+)/g,
      (_, parameter: string) => samples[parameter] ?? "unknown"
    )
  }))

const routesOf = async (page: Page, home: string): Promise<ReadonlyArray<Route>> => {
  await page.goto(`${home}?routes`)
  await page.getByRole("link").first().waitFor()
  return page
    .getByRole("link")
    .evaluateAll((all) =>
      all.map((link) => ({ name: link.textContent, address: link.getAttribute("href")! }))
    )
}

/** The addresses of the screens with these names, or of all screens if no name is given. */
export const screensToLookAt = async (
  page: Page,
  home: string,
  names: ReadonlyArray<string>
): Promise<ReadonlyArray<Route>> => {
  const samples = await samplesFrom(page, home)
  const routes = await routesOf(page, home)
  const unknown = names.filter((name) => !routes.some((route) => route.name === name))
  if (unknown.length > 0) {
    throw new Error(
      `No screen is called ${unknown.join(", ")}. There are ${routes.map(({ name }) => name).join(", ")}.`
    )
  }
  return routes
    .filter(({ name }) => names.length === 0 || names.includes(name))
    .flatMap((route) => waysTo(route, samples))
}
