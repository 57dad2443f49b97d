import type { SandboxReady } from "../../sandbox/startSandbox.ts"
import type { AnyPhone, Found } from "../kit/anyPhone.ts"
import { pairAnother } from "../kit/pairing.ts"
import { openComputers } from "../kit/places.ts"
import { consoleOf, type SandboxComputer } from "../kit/sandboxConsole.ts"
import type { Eyes } from "./eyes.ts"
import type { Ledger } from "./ledger.ts"
import { type Office, TENANCY } from "./office.ts"

/** A computer with this switch on is not signed in to the lawyer's account. */
const SIGNED_OUT = "no-relay-credential"

interface Ways {
  readonly openTab: (name: string) => Promise<void>
  readonly tap: (found: Found) => Promise<void>
}

/** What the random lawyer does with her computers, and what happens there. */
export const computersAround = (
  phone: AnyPhone,
  sandbox: SandboxReady,
  { cases, computerCalled, computers, paired }: Office,
  { button, isThere, look }: Eyes,
  ledger: Ledger,
  { openTab, tap }: Ways
) => {
  const { breakComputer, nameTenancy, newPairingLink, pressAt, setAwake, shown, switchOn } =
    consoleOf(sandbox)

  /** Pairs the phone with a computer, also if it was paired before. It can be reached from anywhere once she has signed in there. */
  const addComputer = async (computer: SandboxComputer) => {
    await setAwake(computer, true)
    await phone.context().setOffline(false)
    await newPairingLink(computer)
    await openTab("会话")
    const pairing = pairAnother(phone, sandbox, computer, (await shown(computer)).relay.link.text)
    // The phone asks this if it knows the computer by another way.
    const isSame = button("是同一台")
    await Promise.race([pairing, isSame.waitFor({ timeout: 10_000 }).catch(() => undefined)])
    if (await isThere(isSame)) await tap(isSame)
    await pairing
    paired.add(computer)
    await look(500)
    if (await isThere(button("知道了"))) await tap(button("知道了"))
    await openTab("会话")
  }
  /** Pairs a computer on which she has not signed in yet, for the beginning. */
  const addSignedOut = async (computer: SandboxComputer) => {
    await switchOn(computer, SIGNED_OUT)
    await addComputer(computer)
  }

  return {
    addComputer,
    addSignedOut,

    sleep: (computer: string) => setAwake(computerCalled(computer), false),
    wake: (computer: string) => setAwake(computerCalled(computer), true),
    "remove-computer": async (label: string) => {
      const computer = computerCalled(label)
      if (!paired.has(computer) || paired.size === 1) return
      await openTab("会话")
      await openComputers(phone)
      await tap(button(new RegExp(label)))
      await tap(button("移除电脑"))
      await look(700)
      await tap(button("移除"))
      paired.delete(computer)
      ledger.computerIsGone(label)
      await look(700)
      await openTab("会话")
    },
    "add-computer": (label: string) => addComputer(computerCalled(label)),
    /** From then on, the phone has the computer keep its conversations, too. */
    "sign-in-at": async (label: string) => {
      await switchOn(computerCalled(label))
      await pressAt(computerCalled(label), "drop-sockets")
      await look(1500)
    },
    "name-tenancy": (title: string) => nameTenancy(computers[0], title),
    "delete-tenancy": async () => {
      ledger.caseIsGone(cases.find(({ client }) => client === TENANCY)!.place)
      await nameTenancy(computers[0], "")
    },
    /** Files take their time to the computer. */
    "slow-down": () =>
      breakComputer(computers[0], {
        call: "veskora.attachments.appendChunk",
        as: "slow",
        delayMs: 2500
      }),
    "speed-up": () => breakComputer(computers[0])
  }
}
