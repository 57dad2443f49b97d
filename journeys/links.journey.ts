import { expect } from "vitest"
import { journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { openTab } from "./kit/places.ts"
import { LINKED_ROUTES } from "./kit/routes.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { askForCode, isSignedIn, KNOWN_PHONE, register, signIn, signOut } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"

/** The home screen, and the settings of a new task, which lead there if no task is open. */
const LEADING_HOME: ReadonlyArray<string> = ["", "new/draft/settings"]

/** A longer time limit: each link starts the app anew. */
const MANY_STARTS = { timeout: 1_200_000 }

journeyOnBoth(
  "every link opens its screen, from which the way back leads home",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    await signInAndPair(phone, sandbox, office!)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    const samples: Readonly<Record<string, string>> = {
      environmentId: office!.environmentId,
      scene: "interest"
    }
    const open = (path: string) =>
      phone.goto(`${sandbox.app}/${path.replace(/:(\w+)/g, (_, name: string) => samples[name] ?? "unknown")}`)

    const wrong: Array<string> = []
    for (const { address: path } of LINKED_ROUTES) {
      await open(path)
      // The screen has drawn something that can be pressed or read.
      await phone.getByRole("heading").or(phone.getByRole("button")).first().waitFor()
      const isLost = await phone.getByText(/^(?:找不到页面|这个页面出错了)$/).count()
      const isHome = await phone.getByRole("tab", { name: "工具" }).isVisible()
      const leadsBack = isHome || (await phone.getByRole("button", { name: /^(?:返回|关闭)/ }).count()) > 0
      if (isLost > 0 || isHome !== LEADING_HOME.includes(path) || !leadsBack) wrong.push(path)
    }
    expect(wrong).toEqual([])

    await open("threads/:environmentId/unknown")
    await press(phone, "返回上一级")
    await isSignedIn(phone)
    await open("cases")
    await press(phone, "返回上一级")
    await phone.getByRole("button", { name: "搜索" }).click()
    await phone.getByRole("textbox", { name: "搜索案件、当事人、排期事项" }).waitFor()
    // Only a screen of the app may name the computer that is paired at once.
    await open("connections/new?accountDesktop=a&accountDesktop=b")
    await phone.getByRole("heading", { name: "添加电脑" }).waitFor()
    await open("nowhere")
    await reads(phone, "找不到页面")
    await press(phone, "返回首页")
    await isSignedIn(phone)
  },
  MANY_STARTS
)

journeyOnBoth(
  "a link shows its screen, also where the app last showed the day's work",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.goto(sandbox.app)
    await phone.getByRole("heading", { name: "要你处理" }).waitFor()
    // What the first screen shows is written down once it rests.
    await phone.waitForTimeout(2000)
    await phone.goto(`${sandbox.app}/tools/calculator`)
    await reads(phone, "选一个场景")
    await expect.poll(() => phone.getByText("要你处理").count()).toBe(0)
  }
)

const LONGEST_CONNECTING_MS = 10_000

journeyOnBoth(
  "a screen that a link opens says that its computer is being connected, and not that it is away",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.goto(sandbox.app)
    await phone.getByRole("heading", { name: "要你处理" }).waitFor()
    await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, { as: "slow", delayMs: 10_000 })
    for (const [path, text] of [
      ["?tab=cases", /正在连接…$/],
      ["?tab=workbench", /^正在连接，看的是 .* 同步的那份$/],
      ["tools/contract-review", /^正在连接…$/]
    ] as const) {
      const connecting = phone.getByText(text)
      let [isSeen, took] = [false, 0]
      do {
        const since = Date.now()
        await phone.goto(`${sandbox.app}/${path}`)
        await connecting
          .or(phone.getByText(/离线|不在线/))
          .first()
          .waitFor()
        took = Date.now() - since
        isSeen = await connecting.first().isVisible()
        // A machine so slow that it looked after the limit may rightly see that the computer is away. Then it looks once
        // more.
      } while (!isSeen && took > LONGEST_CONNECTING_MS)
      expect(isSeen).toBe(true)
    }
    await consoleOf(sandbox).makeWell()
  }
)

journeyOnBoth(
  "a link waits until its reader has signed in, and for nobody else",
  async ({ phone, sandbox }) => {
    await phone.goto(`${sandbox.app}/tools/calculator`)
    await askForCode(phone, KNOWN_PHONE)
    await enter(phone, "验证码", await consoleOf(sandbox).smsCode(KNOWN_PHONE))
    await press(phone, "登录")
    await reads(phone, "选一个场景")
    await press(phone, "返回上一级")
    await press(phone, "先不连")
    await signOut(phone)
    await register(phone, sandbox, "13900006666")
    await press(phone, "先不连")
    await phone.getByRole("tab", { name: "工具" }).waitFor()
  }
)

journeyOnAndroidAlone(
  "a link that waited until she had signed in does not open again when the app starts anew",
  async ({ phone, sandbox }) => {
    await askForCode(phone, KNOWN_PHONE)
    phone.followLink("tools/calculator")
    await enter(phone, "验证码", await consoleOf(sandbox).smsCode(KNOWN_PHONE))
    await press(phone, "登录")
    await reads(phone, "选一个场景")
    await phone.leaveFor(1000)
    phone.restart()
    await isSignedIn(phone)
  }
)

journeyOnAndroidAlone(
  "what the lawyer reads while somebody lets her phone in at the computer stays open",
  async ({ phone, sandbox }) => {
    await signIn(phone, sandbox)
    await press(phone, "连接这台电脑：办公室电脑")
    await phone.getByText("请在电脑上核对相同的安全码，再点允许").waitFor()
    phone.followLink("tools/calculator")
    const calculators = phone.getByRole("heading", { name: "计算器" })
    await calculators.waitFor()
    await consoleOf(sandbox).letIn(sandbox.computers[0]!, true)
    await phone.waitForTimeout(4000)
    await calculators.waitFor({ timeout: 1000 })
    await phone.goBack()
    await openConversations(phone)
  }
)

journeyOnAndroidAlone(
  "a link to another client's case leads back to the case that was open, and shows that one only once",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    await signInAndPair(phone, sandbox, office!)
    const caseOf = (client: string) => `cases/${office!.environmentId}/${encodeURIComponent(client)}`
    const loan = phone.getByRole("heading", { name: /周砚秋/ })
    const divorce = phone.getByRole("heading", { name: /沈采薇/ })
    phone.followLink(caseOf("民间借贷-周砚秋"))
    await loan.waitFor()
    await press(phone, "新建")
    const ofMenu = phone.getByRole("menuitem", { name: "加日程" })
    await ofMenu.waitFor()
    for (const _ of ["a notification", "the same one again"]) {
      phone.followLink(caseOf("离婚-沈采薇"))
      await divorce.waitFor()
      await phone.waitForTimeout(500)
      // Over this case, the menu would still be about the first client.
      expect(await ofMenu.count()).toBe(0)
    }
    await phone.goBack()
    await loan.waitFor()
  }
)

journeyOnAndroidAlone(
  "a question that is open when a link leads to another client's case says where it came from",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await press(phone, "会话设置")
    await press(phone, "删除")
    await phone.getByRole("alertdialog").waitFor()
    for (const client of ["离婚-沈采薇", "房屋租赁-溪午书店"]) {
      phone.followLink(`cases/${sandbox.computers[0]!.environmentId}/${encodeURIComponent(client)}`)
      await phone.waitForTimeout(1000)
      await phone.getByText(/这是打开链接之前的提示，当时看的是“利息能主张到哪里”。$/).waitFor()
    }
    await press(phone, "取消")
    await phone.getByRole("heading", { name: /^溪午书店/ }).waitFor()
  }
)

journeyOnAndroidAlone("a link that leads nowhere leaves the tab that is open", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await openTab(phone, "工具")
  for (const link of ["?tab=calendar", "nowhere"]) {
    phone.followLink(link)
    await phone.waitForTimeout(500)
  }
  await press(phone, "返回首页")
  await phone.getByRole("heading", { name: "工具" }).waitFor()
})
