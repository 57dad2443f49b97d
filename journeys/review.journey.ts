import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { photographOf } from "./kit/photograph.ts"
import { openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, downloaded, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"
import { wordsOf } from "./kit/wordsOf.ts"

const beginReview = async (phone: AnyPhone) => {
  await openTab(phone, "工具")
  await phone.getByRole("button", { name: /^合同快审/ }).click()
  await phone.getByRole("button", { name: /^审一份合同/ }).click()
}

const photograph = async (phone: AnyPhone, button: string, name: string) => {
  const camera = phone.waitForEvent("filechooser")
  await press(phone, button)
  await (await camera).setFiles(photographOf(name))
}

journeyOnBoth(
  "a contract is photographed, gets to the computer at the second attempt, and comes back as an opinion",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    await signInAndPair(phone, sandbox, office!)
    await beginReview(phone)

    const uploads = await consoleOf(sandbox).countFromNow("veskora.attachments.beginUpload")
    await consoleOf(sandbox).breakComputer(office!, {
      call: "veskora.attachments.beginUpload",
      as: "refuse",
      message: "电脑的磁盘满了。",
      times: 1
    })
    await photograph(phone, "拍照", "第一页")
    await reads(phone, "还有下一页吗？")
    await phone.keyboard.press("Escape")
    await photograph(phone, "再拍一页", "第二页")
    await press(phone, "完成（已拍 2 页）")
    await reads(phone, "电脑的磁盘满了。")
    await press(phone, "知道了")
    await reads(phone, "2 页都留在手机上，不用重拍")
    await press(phone, "继续")
    await reads(phone, "合同会存进这个案件")
    await phone.goBack()
    // What the computer has is not sent again.
    await decide(phone, "继续")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await press(phone, "开始")
    expect(await uploads()).toBe(3)

    await phone.getByRole("radio", { name: "乙方侧" }).click()
    await press(phone, "开始审查")
    // The computer drops out midway: what it has found stays on the screen.
    await reads(phone, "预付款比例过高，且没有担保")
    await consoleOf(sandbox).setAwake(office!, false)
    // By then the phone has asked again, every three seconds, and got no answer.
    await phone.waitForTimeout(3500)
    await reads(phone, "预付款比例过高，且没有担保")
    await reads(phone, "连接断了，这里是断开前的进展，连上后更新。")
    await consoleOf(sandbox).setAwake(office!, true)
    await phone.getByText("不处理也能出意见书").waitFor({ timeout: 30_000 })
    await reads(phone, "乙方侧 · 标准 · 已审完")

    await phone
      .getByRole("button", { name: /^驳回：/ })
      .first()
      .click()
    await reads(phone, "已驳回")
    // Once a decision is stored, the page closes by itself. If the lawyer has gone back before that, no second page may
    // close.
    await consoleOf(sandbox).breakComputer(office!, {
      call: "veskora.review.decide",
      as: "slow",
      delayMs: 1500,
      times: 1
    })
    // The buttons of the finding have its title in their names, too.
    const finding = phone.getByRole("button", { name: /验收期限太短/ }).first()
    await finding.click()
    await press(phone, "采纳")
    await phone.goBack()
    await reads(phone, "已采纳")
    await finding.click()
    await press(phone, "改写后采纳")
    await enter(phone, "改写条款", "  验收期为三十日。 ")
    await decide(phone, "确认采纳")
    await reads(phone, "已处理 2 / 7")
    await press(phone, "生成意见书")
    await reads(phone, "5 处")

    const { bytes, name } = await downloaded(phone, "分享")
    expect(name).toBe("合同照片（2 页）审查意见书.docx")
    const words = wordsOf(bytes)
    expect(words).toContain("验收期为三十日。")
    expect(words).not.toContain("预付款比例过高")
  }
)

journeyOnBoth(
  "a contract that lies in a case is reviewed; what no computer reviews cannot be chosen",
  async ({ leaveFor, phone, sandbox }) => {
    const [office] = sandbox.computers
    await signInAndPair(phone, sandbox, office!)
    await beginReview(phone)
    await phone.getByRole("button", { name: /^案件里的文件/ }).click()
    await enter(phone, "搜案名、当事人", "贺临川")
    await phone.getByRole("button", { name: /^周砚秋/ }).click()
    await phone.getByRole("button", { name: "委托代理合同.docx" }).waitFor()
    expect(await phone.getByRole("button", { name: "起诉状.md" }).isDisabled()).toBe(true)
    // The review begins, but the phone is not told: it must not be begun a second time.
    await consoleOf(sandbox).breakComputer(office!, {
      call: "veskora.review.start",
      as: "drop-after",
      times: 1
    })
    await decide(phone, phone.getByRole("button", { name: "委托代理合同.docx" }))
    await reads(phone, "没有收到电脑的确认")
    await press(phone, "知道了")
    await phone.getByRole("button", { name: /^委托代理合同/ }).click()
    await phone.getByRole("radio", { name: "乙方侧" }).waitFor()

    // Back leads to all reviews, and not to the case from which one was taken.
    const begin = phone.getByRole("button", { name: /^审一份合同/ })
    await phone.goBack()
    await begin.click()
    await phone.getByRole("button", { name: /^案件里的文件/ }).click()
    await phone.getByRole("button", { name: /^周砚秋/ }).click()
    await phone.getByRole("button", { name: "委托代理合同.docx" }).click()
    await press(phone, "再审一遍")
    await phone.getByRole("radio", { name: "乙方侧" }).waitFor()
    await phone.goBack()
    await begin.waitFor()
    // The phone connects anew, and asks for the reviews twice at once.
    await leaveFor(15_000)
    await phone
      .getByRole("button", { name: /^委托代理合同/ })
      .first()
      .waitFor()
  }
)

journeyOnAndroidAlone(
  "a review's side and a clause take no change once they are being sent",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const slowDown = (call: string) =>
      consoleOf(sandbox).breakComputer(office!, { call, as: "slow", delayMs: 3000, times: 1 })
    await signInAndPair(phone, sandbox, office)
    await beginReview(phone)
    await phone.getByRole("button", { name: /^案件里的文件/ }).click()
    await phone.getByRole("button", { name: /^周砚秋/ }).click()
    await phone.getByRole("button", { name: "委托代理合同.docx" }).click()
    await phone.getByRole("radio", { name: "甲方侧" }).click()
    await slowDown("veskora.review.confirm")
    await press(phone, "开始审查")
    await reads(phone, "正在交给电脑…")
    await expect(phone.getByRole("radio", { name: "乙方侧" }).click({ timeout: 1000 })).rejects.toThrow()

    await phone.getByText("不处理也能出意见书").waitFor({ timeout: 30_000 })
    await phone
      .getByRole("button", { name: /验收期限太短/ })
      .first()
      .click()
    await press(phone, "改写后采纳")
    await enter(phone, "改写条款", "验收期为三十日。")
    await slowDown("veskora.review.decide")
    await decide(phone, "确认采纳")
    const clause = phone.getByRole("textbox", { name: "改写条款" })
    await expect.poll(() => clause.isDisabled()).toBe(true)
    await reads(phone, "已按你的改写采纳")
  }
)

journeyOnBoth(
  "a contract is not sent by itself while one of its pages is missing",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await beginReview(phone)
    const library = phone.waitForEvent("filechooser")
    await press(phone, "从相册选")
    // More pages than a message may have.
    const pages = Array.from({ length: 9 }, (_, page) => photographOf(`第${page + 1}页`))
    const broken = { ...photographOf("第10页"), buffer: Buffer.alloc(0) }
    await (await library).setFiles([...pages, broken])
    await reads(phone, "9 页都留在手机上，不用重拍")
    await press(phone, "继续")
    await reads(phone, "合同会存进这个案件")
  }
)

journeyOnBoth(
  "a contract whose review began while the connection broke is not reviewed, and paid for, a second time",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const { breakComputer } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office!)
    await beginReview(phone)
    await photograph(phone, "拍照", "租约")
    await press(phone, "完成（已拍 1 页）")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await breakComputer(office!, { call: "veskora.review.start", as: "drop-after", times: 1 })
    await press(phone, "开始")
    await reads(phone, "没有收到电脑的确认")
    await press(phone, "知道了")

    // The app was ended in between. Nobody but she can tell whether it is the same contract.
    await phone.goto(`${sandbox.app}/tools/contract-review`)
    // The app for Android names what it has photographed.
    const reviews = phone.getByRole("button", { name: /^(?:租约|照片 )/ })
    await reviews.first().waitFor()
    const begun = await reviews.count()
    await reads(phone, "有一份合同可能已经在审了")
    await press(phone, "继续")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await press(phone, "开始")
    await press(phone, "去看看")

    // This time she really wants the same contract reviewed again.
    await press(phone, "继续")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await press(phone, "开始")
    await press(phone, "再审一遍")
    await phone.getByRole("radio", { name: "乙方侧" }).waitFor()
    await phone.goBack()
    await phone.getByRole("button", { name: /^审一份合同/ }).waitFor()
    await expect.poll(() => reviews.count()).toBe(begun + 1)
  }
)

journeyOnBoth(
  "a contract that is brought from the page of a case is stored there, also when she goes on with it elsewhere",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await press(phone, "新建")
    await phone.getByRole("menuitem", { name: "导微信文件" }).click()
    await phone.getByRole("button", { name: /^审一份合同/ }).click()
    const files = phone.waitForEvent("filechooser")
    await press(phone, "从文件选")
    await (
      await files
    ).setFiles({
      name: "离婚协议.pdf",
      mimeType: "application/pdf",
      buffer: Buffer.from("%PDF-1.4")
    })
    await reads(phone, "合同会存进这个案件")
    await untilKept(phone)
    await phone.goto(sandbox.app)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 溪午书店/ }).click()
    await press(phone, "新建")
    await phone.getByRole("menuitem", { name: "导微信文件" }).click()
    await phone.getByText(/^给「沈采薇.*」的合同还没开始审$/).waitFor()
    await press(phone, "继续")
    await reads(phone, "合同会存进这个案件")
    await press(phone, "开始")
    await phone.getByRole("radio", { name: "乙方侧" }).waitFor()
    const { source } = await consoleOf(sandbox).toldLast("veskora.review.start")
    expect(source.projectId).toMatch(/沈采薇/)
  }
)

journeyOnBoth(
  "a contract that was brought for no case is stored with the client from whose page she goes on with it",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await beginReview(phone)
    await photograph(phone, "拍照", "租约")
    await press(phone, "完成（已拍 1 页）")
    await reads(phone, "合同会存进这个案件")
    await untilKept(phone)
    await phone.goto(sandbox.app)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await press(phone, "新建")
    await phone.getByRole("menuitem", { name: "导微信文件" }).click()
    await press(phone, "继续")
    await reads(phone, "合同会存进这个案件")
    await press(phone, "开始")
    await phone.getByRole("radio", { name: "乙方侧" }).waitFor()
    const { source } = await consoleOf(sandbox).toldLast("veskora.review.start")
    expect(source.projectId).toBe("离婚-沈采薇")
  }
)

journeyOnAndroidAlone(
  "a contract that has reached its computer does not cover another client's case, to which a link has led meanwhile",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const { breakComputer, countFromNow } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office)
    await beginReview(phone)
    await breakComputer(office!, { call: "veskora.attachments.commitUpload", as: "slow", delayMs: 3000 })
    const uploads = await countFromNow("veskora.attachments.commitUpload")
    await photograph(phone, "拍照", "租约")
    await press(phone, "完成（已拍 1 页）")
    await reads(phone, "传完会自动进入下一步。")
    phone.followLink(`cases/${office!.environmentId}/${encodeURIComponent("离婚-沈采薇")}`)
    await phone.getByRole("button", { name: "拍材料" }).waitFor()
    await phone.waitForTimeout(4000)
    await phone.getByRole("button", { name: "拍材料" }).waitFor()
    await phone.goBack()
    await press(phone, "继续")
    await reads(phone, "合同会存进这个案件")
    expect(await uploads()).toBe(1)
    await breakComputer(office!)
  }
)
