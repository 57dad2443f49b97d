import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import { Mailbox } from "../../mailbox/mailbox.ts"
import { watchMailbox } from "../../mailbox/watchMailbox.ts"
import type { ComputerFeature } from "../computerFeature.ts"
import { SleepingPart } from "./sleepingPart.ts"

const STOPPED = "sleeping-part-stopped"

/**
 * What goes on while the computer sleeps: a small program of its own, which takes commands out of the mailbox and
 * publishes what has changed.
 */
export const sleeping: ComputerFeature = {
  capabilities: { veskoraOfflineSync: { version: 1 } },
  start: (computer) => {
    const part = new SleepingPart(computer, new Mailbox(computer.store))
    return {
      methods: [
        {
          capability: "veskoraOfflineSync",
          reads: { [WS_METHODS.veskoraSyncGetKey]: () => Effect.sync(() => part.key) }
        }
      ],
      switches: { [STOPPED]: "睡眠时的程序停止" },
      opened: () => part.opened,
      buttons: {
        "renew-sync-key": { label: "换一把同步密钥", press: Effect.sync(() => part.renewKey()) }
      },
      work: watchMailbox(async () => {
        const isThere = computer.descriptor.capabilities.veskoraOfflineSync !== undefined
        if (isThere && !computer.faults.isOn(STOPPED)) await part.work()
      })
    }
  }
}
