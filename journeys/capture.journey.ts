import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { spokenOnBoth } from "./kit/microphone.ts"
import { office, openConversations, signInAndPair, signInAndPairOverRelay } from "./kit/pairing.ts"
import { beginIn, openMe, openTab, toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const begin = async (phone: AnyPhone, what: string) => {
  await press(phone, "新建")
  await phone.getByRole("menuitem", { name: what }).click()
}

const speak = async (phone: AnyPhone) => {
  await begin(phone, "记一笔")
  await reads(phone, "00:01")
  await press(phone, "停下")
}

spokenOnBoth(
  "a note that is spoken while the computer sleeps is filed once when it wakes, also after a restart",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await toMainTabs(phone)
    const [computer] = sandbox.computers
    const { countFromNow, say, setAwake } = consoleOf(sandbox)
    const notes = await countFromNow("veskora.capture.note")
    await say(computer!, "周砚秋说借条原件找到了，明天送来")
    await speak(phone)
    await reads(phone, "随记归进了周砚秋诉贺临川民间借贷")

    await consoleOf(sandbox).setAwake(sandbox.computers[0]!, false)
    await speak(phone)
    await reads(phone, "记下了，电脑连上后归案")
    await say(computer!, "记得给停车费报销")
    await setAwake(computer!, true)
    await phone.goto(sandbox.app)
    await reads(phone, "随记没认出案子，在律师助理里等你点")
    expect(await notes()).toBe(2)
  }
)

spokenOnBoth(
  "a note that the end of the app cuts off is filed once, with what was spoken until then",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await toMainTabs(phone)
    const { countFromNow, say, toldLast } = consoleOf(sandbox)
    await say(sandbox.computers[0]!, "周砚秋说借条原件找到了，明天送来")
    const [heard, filed] = [
      await countFromNow("veskora.voice.transcribe"),
      await countFromNow("veskora.capture.note")
    ]
    await begin(phone, "记一笔")
    await reads(phone, "00:03")
    // The sound of each second comes out of the encoder and goes to the disk in a second that a busy phone makes longer.
    await untilKept(phone)
    expect(await heard()).toBe(0)
    await phone.goto(sandbox.app)
    await phone.getByText(/^随记归进了周砚秋诉贺临川民间借贷/).waitFor()
    expect(await filed()).toBe(1)
    expect((await toldLast("veskora.capture.note")).durationMs).toBeGreaterThan(1750)
  }
)

spokenOnBoth(
  "what is spoken on the page of a case is filed there, whatever it is about",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await toMainTabs(phone)
    await consoleOf(sandbox).say(sandbox.computers[0]!, "记得给停车费报销")
    await phone.getByRole("tab", { name: "案件" }).click()
    await press(phone, "打开案件 许青棠交通事故损害赔偿")
    // She has the papers before her by the time that the computer has written down what she said.
    const slowly = { call: "veskora.capture.note", as: "slow", delayMs: 2000, times: 1 } as const
    await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, slowly)
    await speak(phone)
    await reads(phone, "记下了，存进这个案子的材料")
    await phone.getByRole("tab", { name: /^材料/ }).click()
    await phone.getByRole("button", { name: /点\d\d分/ }).waitFor()

    // With another client's case open, "this case" would be that one.
    await begin(phone, "记一笔")
    await press(phone, "返回案件列表")
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await reads(phone, "00:02")
    await press(phone, "停下")
    await reads(phone, "记下了，存进「许青棠交通事故损害赔偿」的材料")
  }
)

journeyOnAndroidAlone(
  "a note for one client is not said to go into the case of another, whose page or conversation is open when it ends",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "案件")
    await press(phone, "打开案件 许青棠交通事故损害赔偿")
    phone.followLink(`cases/${computer!.environmentId}/${encodeURIComponent("离婚-沈采薇")}`)
    await phone.getByRole("heading", { name: /沈采薇/ }).waitFor()
    await begin(phone, "记一笔")
    await reads(phone, "00:01")
    await phone.goBack()
    await press(phone, "停下")
    await reads(phone, "记下了，存进「沈采薇与顾行舟离婚纠纷」的材料")

    await begin(phone, "记一笔")
    await reads(phone, "00:01")
    await press(phone, "返回案件列表")
    await openConversations(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await press(phone, "停下")
    await reads(phone, "记下了，存进「许青棠交通事故损害赔偿」的材料")
  }
)

spokenOnBoth(
  "a to-do and a hearing next March are added, also for a computer that sleeps",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await toMainTabs(phone)
    await begin(phone, "加待办")
    await press(phone, "存到 选一个案子")
    await enter(phone, "搜案名、当事人", "栎岸")
    await phone.getByRole("button", { name: /^林知夏/ }).click()
    // The limit falls into the name's rare character, which no field cuts in two.
    const message = `${"请携带证据原件准时到庭。".repeat(9)}请当事人及其代理人李某𬱖于1月8日前举证。`
    await enter(phone, "要做什么", message)
    await reads(phone, "最多写 120 字，再多的放不进来。")
    await enter(phone, "要做什么", "交考勤记录")
    await phone.getByText("最多写 120 字，再多的放不进来。").waitFor({ state: "detached" })
    await phone.getByRole("radio", { name: "明天" }).click()
    await press(phone, "加待办")
    await reads(phone, "待办加好了")

    await consoleOf(sandbox).setAwake(sandbox.computers[0]!, false)
    await begin(phone, "加日程")
    await press(phone, "案子 不挂案子")
    await phone.getByRole("button", { name: /^林知夏/ }).click()
    await enter(phone, "日程标题", "一审开庭审理")
    await phone.getByRole("radio", { name: "开庭" }).click()
    await phone.getByRole("button", { name: /^时间/ }).click()
    await press(phone, "9点")
    await phone.getByRole("button", { name: /^日期/ }).click()
    const year = new Date().getFullYear() + 1
    await press(phone, "下一年")
    const towardsMarch = new Date().getMonth() < 2 ? "下个月" : "上个月"
    while (!(await phone.getByText(`${year}年3月`, { exact: true }).isVisible()))
      await press(phone, towardsMarch)
    await press(phone, `${year}年3月16日`)
    await phone.getByRole("button", { name: /^时间/ }).click()
    await press(phone, "30分")
    await enter(phone, "地点", "第三审判庭")
    await press(phone, "加日程")
    await reads(phone, "日程已保存，电脑上线后自动同步")

    const made = async () => (await office(sandbox)).opened.map((text: string) => JSON.parse(text).payload)
    await expect.poll(made).toMatchObject([
      {
        title: "一审开庭审理",
        kind: "hearing",
        date: `${year}-03-16`,
        time: "09:30",
        projectId: expect.any(String),
        location: "第三审判庭"
      }
    ])
  }
)

spokenOnBoth(
  "a to-do that its computer refuses at last is told with its words until she has it sent again, and made once",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { breakComputer, countFromNow, setAwake, switchOnService, toldLast } = consoleOf(sandbox)
    await setAwake(computer!, true)
    await signInAndPairOverRelay(phone, sandbox)
    await toMainTabs(phone)
    const asked = await countFromNow("veskora.workbench.createTask")
    const all = phone.getByRole("button", { name: /^全部 \d+ 件$/ })
    const toDos = async () => Number((await all.innerText()).match(/\d+/))
    await openTab(phone, "工作台")
    const before = await toDos()
    await switchOnService("mailbox", "mailbox-full")
    await setAwake(computer!, false)
    await begin(phone, "加待办")
    await press(phone, "存到 选一个案子")
    await phone.getByRole("button", { name: /^林知夏/ }).click()
    await enter(phone, "要做什么", "向仲裁委寄送考勤记录原件")
    await press(phone, "加待办")
    await reads(phone, "待办已保存，电脑上线后自动同步")

    const refusal = { call: "veskora.workbench.createTask", as: "refuse", message: "案件正在归档" } as const
    await breakComputer(computer!, refusal)
    await setAwake(computer!, true)
    const told = phone.getByText(/^案件正在归档\s+向仲裁委寄送考勤记录原件$/)
    await told.waitFor()
    await breakComputer(computer!)
    await phone.goto(sandbox.app)
    await told.waitFor()
    expect(await asked()).toBe(1)
    await press(phone, "再试一次")
    await expect.poll(asked).toBe(2)
    expect(await toldLast("veskora.workbench.createTask")).toMatchObject({
      title: "向仲裁委寄送考勤记录原件"
    })
    await switchOnService("mailbox")
    // The app may end before the answer is there.
    await phone.goto(sandbox.app)
    await openTab(phone, "工作台")
    await expect.poll(toDos).toBe(before + 1)
    expect(await told.count()).toBe(0)
  }
)

journeyOnBoth(
  "a hearing takes no change while it is being added, but the next one can be begun",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { breakComputer, toldLast } = consoleOf(sandbox)
    const title = phone.getByRole("textbox", { name: "日程标题" })
    await signInAndPair(phone, sandbox, computer)
    await toMainTabs(phone)
    await begin(phone, "加日程")
    await title.fill("一审开庭审理")
    const slowly = { call: "veskora.workbench.createEvent", as: "slow", delayMs: 5000, times: 1 } as const
    await breakComputer(computer!, slowly)
    await press(phone, "加日程")
    await reads(phone, "正在加…")
    await expect(phone.getByRole("radio", { name: "开庭" }).click({ timeout: 1000 })).rejects.toThrow()
    await phone.goBack()
    await begin(phone, "加日程")
    await title.fill("宣判")
    await reads(phone, "上一条日程加好了")
    expect(await toldLast("veskora.workbench.createEvent")).toMatchObject({ title: "一审开庭审理" })
    expect(await title.inputValue()).toBe("宣判")

    // The form has the third entry by the time the second is refused, whose words would be lost.
    const refusal = { as: "refuse", message: "日程已满。", delayMs: 3000 } as const
    await breakComputer(computer!, { ...slowly, ...refusal })
    await press(phone, "加日程")
    await reads(phone, "正在加…")
    await phone.goBack()
    await begin(phone, "加日程")
    await title.fill("送达")
    await phone.getByText(/^日程已满。[^]*宣判$/).waitFor()
    await press(phone, "不用了")
    expect(await title.inputValue()).toBe("送达")
  }
)

journeyOnAndroidAlone(
  "a refused to-do is made once she has it sent again, also if the same was done before",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { breakComputer, countFromNow } = consoleOf(sandbox)
    const CREATE = "veskora.workbench.createTask"
    const fillIn = async () => {
      await begin(phone, "加待办")
      await press(phone, "存到 选一个案子")
      await phone.getByRole("button", { name: /^林知夏/ }).click()
      await enter(phone, "要做什么", "催法官排期")
    }
    await signInAndPair(phone, sandbox, computer)
    await openTab(phone, "工作台")
    await fillIn()
    await press(phone, "加待办")
    await reads(phone, "待办加好了")
    await phone.getByRole("button", { name: /^全部 \d+ 件$/ }).click()
    const ticked = await countFromNow("veskora.workbench.completeTask")
    await phone.getByRole("checkbox", { name: "标记完成：催法官排期" }).click()
    await expect.poll(ticked).toBe(1)

    await fillIn()
    const refusal = {
      call: CREATE,
      as: "refuse",
      message: "案件正在归档。",
      delayMs: 3000,
      times: 1
    } as const
    await breakComputer(computer!, refusal)
    const asked = await countFromNow(CREATE)
    await press(phone, "加待办")
    await reads(phone, "正在加…")
    await phone.goBack()
    await begin(phone, "加待办")
    await enter(phone, "要做什么", "打印证据")
    await phone.getByText(/^案件正在归档。[^]*催法官排期$/).waitFor()
    await press(phone, "再试一次")
    await expect.poll(asked).toBe(2)
  }
)

journeyOnAndroidAlone(
  "a busy phone that hears of the last word and of the press after it in one go keeps that word",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await toMainTabs(phone)
    await begin(phone, "加日程")
    await enter(phone, "日程标题", "一审")
    const add = phone.getByRole("button", { name: "加日程" })
    await phone.getByRole("textbox", { name: "日程标题" }).fillAndPress("一审开庭审理", add)
    await reads(phone, "日程加好了")
    expect(await consoleOf(sandbox).toldLast("veskora.workbench.createEvent")).toMatchObject({
      title: "一审开庭审理"
    })

    await begin(phone, "加待办")
    await press(phone, "存到 选一个案子")
    await phone.getByRole("button", { name: /^林知夏/ }).click()
    const tomorrow = phone.getByRole("radio", { name: "明天" })
    await phone.getByRole("textbox", { name: "要做什么" }).fillAndPress("交答辩状", tomorrow)
    await press(phone, "加待办")
    await reads(phone, "待办加好了")
    expect(await consoleOf(sandbox).toldLast("veskora.workbench.createTask")).toMatchObject({
      title: "交答辩状"
    })

    await openConversations(phone)
    await beginIn(phone, /^方氏/)
    const message = phone.getByRole("textbox", { name: "消息" })
    await enter(phone, "消息", "核对第七")
    await message.fillAndPress("核对第七条", phone.getByRole("button", { name: "技能" }))
    await expect.poll(() => message.innerText()).toBe("核对第七条 $")
  }
)

spokenOnBoth(
  "what was spoken for a case that is deleted before its computer wakes goes to no other client by itself",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { countFromNow, nameTenancy, say, setAwake, toldLast } = consoleOf(sandbox)
    await nameTenancy(computer!, "溪午书店退租")
    await signInAndPairOverRelay(phone, sandbox)
    await say(computer!, "周砚秋说租金下月付")
    await openTab(phone, "案件")
    await press(phone, "打开案件 溪午书店退租")
    await phone.getByRole("heading", { name: "溪午书店退租" }).waitFor()
    await setAwake(computer!, false)
    await speak(phone)
    await reads(phone, "记下了，电脑连上后归案")
    await nameTenancy(computer!, "")
    const notes = await countFromNow("veskora.capture.note")
    await setAwake(computer!, true)
    await phone.getByText(/^随记留在「我的」里：电脑上已没有这个案件/).waitFor()
    await phone.goto(sandbox.app)
    await openMe(phone)
    await phone.getByText(/溪午书店退租$/).waitFor()
    expect(await notes()).toBe(1)

    await press(phone, "再试一次或删除")
    await press(phone, "再试一次")
    await reads(phone, "随记归进了周砚秋诉贺临川民间借贷")
    expect(await toldLast("veskora.capture.note")).toMatchObject({ projectId: null })
  }
)

spokenOnBoth(
  "a note that its computer cannot write down yet stands under 我的 until it is filed",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { say, setAwake, switchOn } = consoleOf(sandbox)
    await signInAndPairOverRelay(phone, sandbox)
    await toMainTabs(phone)
    await say(computer!, "周砚秋说借条原件找到了，明天送来")
    await switchOn(computer!, "speech-part-missing")
    await speak(phone)
    await openMe(phone)
    await reads(phone, "没归案的随记")
    await setAwake(computer!, false)
    await press(phone, "再试一次或删除")
    await press(phone, "再试一次")
    await reads(phone, "等电脑再试一次")
    await switchOn(computer!)
    await setAwake(computer!, true)
    await reads(phone, "随记归进了周砚秋诉贺临川民间借贷")
    await phone.getByText("没归案的随记").waitFor({ state: "detached" })
  }
)

journeyOnAndroidAlone(
  "who dictates during a call learns at once that nothing is heard",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await toMainTabs(phone)
    phone.microphone.isTaken = true
    await begin(phone, "记一笔")
    await reads(phone, "话筒没有声音，可能正在通话，或者被别的应用占用了")
    await press(phone, "停下")
  }
)
