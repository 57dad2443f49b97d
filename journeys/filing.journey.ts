import { expect } from "vitest"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { askElsewhere } from "./kit/askElsewhere.ts"
import { journey, journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { openConversations, phonesAt, signInAndPair } from "./kit/pairing.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const beginOutsideCases = async (phone: AnyPhone, sandbox: SandboxReady) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
  await phone.goto(`${sandbox.app}/computer`)
  await press(phone, "新对话")
}

/** Asks something there, and opens the list of cases into which the conversation can be put. */
const askWhichCase = async (phone: AnyPhone) => {
  await enter(phone, "消息", "举证期限多长")
  await press(phone, "发送")
  await phone.getByText(/^这个问题没有写明是哪个案件/).waitFor()
  await press(phone, "会话设置")
  await press(phone, "加入案件")
}

journeyOnBoth("what was asked outside of any case is filed in one", async ({ phone, sandbox }) => {
  await beginOutsideCases(phone, sandbox)
  await askWhichCase(phone)
  // The computer files it, and the phone does not get the answer.
  const call = "veskora.thread.addToProject"
  await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, { call, as: "drop-after", times: 1 })
  await phone.getByRole("button", { name: /^周砚秋/ }).click()
  await phone.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()
})

journeyOnAndroidAlone(
  "whether a conversation is to be filed is not asked over the page of another client, to which a link leads",
  async ({ phone, sandbox }) => {
    await beginOutsideCases(phone, sandbox)
    await enter(phone, "消息", "给我看所有卡片")
    await press(phone, "发送")
    await phone.getByRole("button", { name: "存为文书" }).first().click()
    const question = phone.getByText("先把会话加入案件")
    await question.waitFor()
    phone.followLink(`cases/${sandbox.computers[0]!.environmentId}/${encodeURIComponent("离婚-沈采薇")}`)
    await phone.getByRole("heading", { name: /沈采薇/ }).waitFor()
    await question.waitFor({ state: "detached" })
  }
)

journeyOnAndroidAlone(
  "nobody is asked for a case once more if a link led elsewhere while the conversation was being filed",
  async ({ phone, sandbox }) => {
    await beginOutsideCases(phone, sandbox)
    await askWhichCase(phone)
    const slowly = { call: "veskora.thread.addToProject", as: "slow", delayMs: 2000, times: 1 } as const
    await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, slowly)
    await phone.getByRole("button", { name: /^周砚秋/ }).click()
    phone.followLink("tools/calculator")
    await phone.getByRole("heading", { name: "计算器" }).waitFor()
    await phone.waitForTimeout(3500)
    await phone.goBack()
    await phone.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()
  }
)

journeyOnBoth(
  "while nobody knows whether a conversation is in its case, that is said, and it can be chosen again",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { breakComputer, countFromNow, setAwake } = consoleOf(sandbox)
    await beginOutsideCases(phone, sandbox)
    await askWhichCase(phone)
    const call = "veskora.thread.addToProject"
    const asked = await countFromNow(call)
    await breakComputer(office, { call, as: "drop-after", times: 1 })
    await phone.getByRole("button", { name: /^周砚秋/ }).click()
    while ((await asked()) === 0) await phone.waitForTimeout(20)
    await setAwake(office, false)
    await reads(phone, "没有收到电脑的确认")
    await press(phone, "知道了")
    await setAwake(office, true)
    while ((await phonesAt(sandbox, office)) === 0) await phone.waitForTimeout(100)
    await phone.getByRole("button", { name: /^周砚秋/ }).click()
    await phone.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()
  }
)

journeyOnBoth(
  "what an agent wrote before its conversation was filed in a case is still found, and no other paper of that name",
  async ({ phone, sandbox }) => {
    await beginOutsideCases(phone, sandbox)
    const draft = phone.getByRole("button", { name: /律师函（初稿）/ }).last()
    for (const [question, end] of [
      ["看看排版", phone.getByRole("link", { name: "书记员" }).last()],
      ["起草一份函件", draft]
    ] as const) {
      await enter(phone, "消息", question)
      await press(phone, "发送")
      await end.waitFor()
      await phone.getByRole("button", { name: "停止助手" }).waitFor({ state: "detached" })
    }
    await press(phone, "会话设置")
    await press(phone, "加入案件")
    await phone.getByRole("button", { name: /^周砚秋/ }).click()
    await phone.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()

    await draft.click()
    await reads(phone, "致：相对方")
    await press(phone, "返回上一级")
    // The case has another file of this name, which must not open in place of the missing one.
    await phone.getByRole("link", { name: "转账记录.txt" }).last().click()
    await reads(phone, "文件不存在或已被移动")

    await phone.goto(sandbox.app)
    await openConversations(phone)
    await phone.getByRole("button", { name: /^看看排版/ }).click()
    await phone.getByRole("button", { name: "借条，2022年12月8日" }).click()
    await phone.getByText(/veskora-workbench.证据.借条扫描件.png$/).waitFor()
  }
)

journey(
  "what an agent wrote in a case opens on a phone that did not hear of the conversation's move there until then",
  async ({ phone, sandbox, tablet }) => {
    await beginOutsideCases(phone, sandbox)
    await enter(phone, "消息", "先看看材料")
    await press(phone, "发送")
    await phone.getByRole("button", { name: "停止助手" }).waitFor()
    await phone.getByRole("button", { name: "停止助手" }).waitFor({ state: "detached" })
    await untilKept(phone)
    await phone.goto("about:blank")

    await signInAndPair(tablet, sandbox)
    await tablet.getByRole("button", { name: /^先看看材料/ }).click()
    await press(tablet, "会话设置")
    await press(tablet, "加入案件")
    await tablet
      .getByRole("button", { name: /^周砚秋/ })
      .last()
      .click()
    await tablet.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()
    await enter(tablet, "消息", "排版")
    await press(tablet, "发送")
    await tablet.getByRole("button", { name: "停止助手" }).waitFor()
    await tablet.getByRole("button", { name: "停止助手" }).waitFor({ state: "detached" })
    await enter(tablet, "消息", "起草一份函件")
    await press(tablet, "发送")
    await tablet
      .getByRole("button", { name: /律师函（初稿）/ })
      .last()
      .waitFor()
    await tablet.getByRole("button", { name: "停止助手" }).waitFor({ state: "detached" })

    await phone.goto(sandbox.app)
    await openConversations(phone)
    await phone.getByRole("button", { name: /^先看看材料/ }).click()
    await phone
      .getByRole("link", { name: /律师函（初稿）/ })
      .last()
      .click()
    await reads(phone, "致：相对方")
    await phone.goBack()

    // This file is named without its folder. The phone first asks whether there is one of that name where the conversation was.
    const call = "veskora.caseFiles.readChunk"
    await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, { call, as: "slow", delayMs: 2000 })
    await phone.getByRole("link", { name: "转账记录.txt" }).click()
    await reads(phone, "正在打开…")
    await phone.getByText(/周砚秋 → 贺临川/).waitFor()
    await consoleOf(sandbox).breakComputer(sandbox.computers[0]!)
  }
)

journey("a case stays under the finger while an agent works in another one", async ({ phone, sandbox }) => {
  const [office] = sandbox.computers
  await signInAndPair(phone, sandbox, office)
  await phone.goto(`${sandbox.app}/threads/${office!.environmentId}/veskora-workbench-1`)
  await press(phone, "会话设置")
  await press(phone, "加入案件")
  const wanted = phone.getByRole("button", { name: /^周砚秋/ })
  await wanted.waitFor()
  const before = await wanted.boundingBox()

  await askElsewhere(sandbox, "著作权-南枝文创-1", "继续")
  await phone.getByRole("button", { name: /^南枝文创.*刚刚/ }).waitFor()
  expect(await wanted.boundingBox()).toEqual(before)
})
