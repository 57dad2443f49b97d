import * as Effect from "effect/Effect"
import { Mailbox } from "../../mailbox/mailbox.ts"
import { watchMailbox } from "../../mailbox/watchMailbox.ts"
import type { ComputerFeature } from "../computerFeature.ts"
import { QUICK_TABLES } from "./quickCopies.ts"
import { LATE_IN_CASE, QuickDesk } from "./quickDesk.ts"

/** Quick conversations, which a computer and its phones keep in step. Asleep, it neither reads nor writes. */
export const quick: ComputerFeature = {
  capabilities: { veskoraConversationSync: { version: 2 } },
  tables: QUICK_TABLES,
  start: (computer) => {
    const desk = new QuickDesk(computer, new Mailbox(computer.store))
    const doing = (label: string, press: () => unknown) => ({
      label,
      press: Effect.promise(async () => press())
    })
    return {
      opened: () => desk.opened,
      switches: { [LATE_IN_CASE]: "加入案件的对话过一会儿才出现" },
      buttons: {
        "quick-ask": doing("在电脑上提一个问题", () => desk.ask()),
        "quick-ask-much": doing("在电脑上提两千个问题", () => desk.askMuch()),
        "quick-go-on": doing("在电脑上接着问", () => desk.goOn()),
        "quick-delete": doing("在电脑上删除最近的对话", () => desk.deleteLast()),
        "quick-move": doing("在电脑上把最近的对话加入案件", () => desk.moveLast()),
        "letter-damaged": doing("给手机寄一封损坏的信", () => desk.sendBad("damaged")),
        "letter-foreign": doing("以陌生人的名义给手机寄信", () => desk.sendBad("foreign")),
        "letter-later": doing("给手机寄一封新版本的信", () => desk.sendBad("later"))
      },
      work: watchMailbox(async () => {
        if (computer.awake) await desk.fetch()
      })
    }
  }
}
