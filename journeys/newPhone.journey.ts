import { journeyOnAndroidAlone } from "./kit/journey.ts"
import { answerAtComputer, openConversations, signInAndPairOverRelay } from "./kit/pairing.ts"
import { openComputers, toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { register, signIn } from "./kit/signingIn.ts"
import { press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

journeyOnAndroidAlone(
  "a lawyer who has moved to a new phone finds her cases there before she has paired a computer, and nobody else does",
  async ({ phone, sandbox }) => {
    const { setAwake } = consoleOf(sandbox)
    const office = sandbox.computers[0]!
    const conversation = phone.getByRole("button", { name: /^利息能主张到哪里/ })
    await signInAndPairOverRelay(phone, sandbox)
    await openConversations(phone)
    await conversation.waitFor()
    await setAwake(office, false)
    await untilKept(phone)

    // All that the phone has stored comes along, but for what is in its keystore.
    phone.secrets.clear()
    await phone.goto(sandbox.app)
    await register(phone, sandbox, "13900003333")
    await phone.getByRole("heading", { name: "另一个账号的电脑" }).waitFor()
    await press(phone, "退出登录")
    await signIn(phone, sandbox)
    await phone.getByText(/^办公室电脑 连接异常，看的是/).waitFor()
    await openConversations(phone)
    await conversation.waitFor()

    await setAwake(office, true)
    await toMainTabs(phone)
    await openComputers(phone)
    await phone.getByRole("button", { name: "添加电脑" }).first().click()
    await press(phone, "手动输入地址")
    await press(phone, "连接：办公室电脑")
    await answerAtComputer(phone, sandbox, true)
    await reads(phone, "中继 · 已连接")
  }
)
