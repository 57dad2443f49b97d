import { journeyOnBoth } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

journeyOnBoth(
  "what the agent asks leave for is decided in the list, or where all of it can be read",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    const conversation = phone.getByRole("button", { name: /^利息能主张到哪里/ })
    await conversation.click()
    await enter(phone, "消息", "建一个日程")
    await press(phone, "发送")
    await reads(phone, "允许梧岚创建日程吗？")
    await press(phone, "返回上一级")
    await reads(phone, "风险等级：中")
    await decide(phone, "批准")
    await phone.getByRole("button", { name: "批准" }).waitFor({ state: "detached" })
    await conversation.click()
    await reads(phone, "日程已经建好，提前一天会提醒您。")
    await phone.getByRole("button", { name: "已批准 · 日程已创建" }).waitFor()

    // A long command cannot be read in the list, and so not be approved there.
    await enter(phone, "消息", "看所有审批")
    await press(phone, "发送")
    await phone.getByRole("button", { name: /展开详情$/ }).waitFor()
    await press(phone, "返回上一级")
    await decide(phone, "去处理")
    await phone.getByRole("button", { name: /展开详情$/ }).click()
    await decide(phone, "拒绝")
    await phone.getByRole("button", { name: "等待批准：读取文件" }).waitFor()

    // Started anew without its computer, the phone still has the request.
    const [office] = sandbox.computers
    const { breakComputer, setAwake } = consoleOf(sandbox)
    const startWithoutComputer = async () => {
      await untilKept(phone)
      await setAwake(office!, false)
      await phone.goto(sandbox.app)
      await openConversations(phone)
    }
    await startWithoutComputer()
    await conversation.click()
    await reads(phone, "刚刚需要你批准，可能已处理")

    // Of the next request, the phone hears only in the list that something waits, and says so.
    await setAwake(office!, true)
    await breakComputer(office!, { call: "orchestration.subscribeThread", as: "silence" })
    await phone.goto(sandbox.app)
    await openConversations(phone)
    const other = phone.getByRole("button", { name: /^第二笔转账没有备注/ })
    await other.click()
    await reads(phone, "判决大概什么时候出来？")
    await enter(phone, "消息", "建一个日程")
    await press(phone, "发送")
    await press(phone, "返回上一级")
    await reads(phone, "正在读取请求…")
    await startWithoutComputer()
    await reads(phone, "电脑上线后才能看到请求")
    await other.click()
    await reads(phone, "刚刚有请求等你处理，电脑上线后才能看到")
  }
)
