import { appendFileSync } from "node:fs"
import { expect } from "vitest"
import { journeyIn } from "./kit/journey.ts"
import { lateFilesOf } from "./kit/lateFiles.ts"
import { signInAndPairOverRelay } from "./kit/pairing.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { Phone } from "./phone/phone.ts"
import { watchArrivals } from "./random/arrivals.ts"
import { eyesOn } from "./random/eyes.ts"
import { handsOn } from "./random/hands.ts"
import { ideasOf } from "./random/ideas.ts"
import { Ledger } from "./random/ledger.ts"
import { officeOf, TENANCY_TITLE } from "./random/office.ts"
import { findUnanswered, takeStock } from "./random/stock.ts"

// A lawyer who begins questions wherever she can, and leaves, moves and sends them as it comes to her mind. Each word that she
// writes is written only once, so that it can be followed. `random/ledger.ts` says what must be true of it.
//
//   SEEDS=1-40 STEPS=40   so many runs. Each can be repeated by its number. Without SEEDS or WAY, there is none.
//   WAY="ask-in 沈采薇@办公室电脑; write; back"   these steps and no others, to find the shortest way to a fault
//   STEPS_LOG=file   what she did, and what then stood in the field

const { SEEDS, STEPS = "40", STEPS_LOG, WAY } = process.env

const seeds = (SEEDS ?? "1").split(",").flatMap((part) => {
  const [from = 1, to = from] = part.split("-").map(Number)
  return Array.from({ length: to - from + 1 }, (_, index) => from + index)
})

const OPTIONS = {
  // She takes a minute for each seed, and is sent by hand.
  skip: SEEDS === undefined && WAY === undefined,
  timeout: 1_200_000,
  // The sandbox still has what she wrote the first time.
  retry: 0
}

for (const seed of WAY ? [0] : seeds)
  journeyIn("--computers", "4")(
    `nothing is lost or goes astray of what a lawyer writes in random places (${seed})`,
    async ({ phone, sandbox }) => {
      const office = officeOf(sandbox)
      // The sandbox still has what was written with the seeds before.
      const ledger = new Ledger(seed * 1000)
      const eyes = eyesOn(phone, office, ledger)
      const hands = handsOn(phone, sandbox, office, eyes, ledger, await lateFilesOf(phone))
      const draw = ideasOf(seed, office, eyes)
      const note = (text: string) => {
        if (STEPS_LOG) appendFileSync(STEPS_LOG, `${seed} ${text}\n`)
      }

      await hands.fold("closed")
      await signInAndPairOverRelay(phone, sandbox)
      await hands.addSignedOut(office.computers[1])
      await consoleOf(sandbox).nameTenancy(office.computers[0], TENANCY_TITLE)
      await hands.openTab("会话")
      const arrivals = await watchArrivals(sandbox, office)

      const checkField = async () => {
        let field = await eyes.see()
        // The app may still be about to show something else.
        for (let looks = 0; field && ledger.wrongIn(field).length > 0 && looks < 6; looks++) {
          await eyes.look(400)
          field = await eyes.see()
        }
        if (field) ledger.checkField(field)
        return field
      }

      const way: Array<string> = []
      const take = async (step: string) => {
        way.push(step)
        const [name = "", ...about] = step.split(" ")
        const told = ledger.faults.size
        const act = hands[name as keyof typeof hands] as (about: string) => Promise<unknown>
        // A button may not be there, or go away under her finger. Then she looks what there is, and thinks of something else.
        const failure = await act(about.join(" ")).then(
          () => "",
          (error) => `   (${String(error).split("\n")[0]})`
        )
        const field = await checkField()
        ledger.checkArrivals(await arrivals())
        note(`${way.length} ${step} -> ${field ? `${field.place}: ${field.words.join(" ")}` : ""}${failure}`)
        const faults = [...ledger.faults].slice(told)
        if ((failure || faults.length > 0) && phone instanceof Phone)
          note(`    ${phone.reading().slice(-1000)}`)
        for (const fault of faults) note(`    FAULT ${fault}`)
      }
      if (WAY) for (const step of WAY.split(/\s*;\s*/).filter(Boolean)) await take(step)
      else for (let index = 0; index < Number(STEPS); index++) await take(await draw(index))

      const told = ledger.faults.size
      const kept = await takeStock(phone, sandbox, office, eyes, hands, ledger, (text) => note(`    ${text}`))
      const arrived = await arrivals()
      ledger.checkArrivals(arrived)
      for (const word of await findUnanswered(ledger.missing(arrived, kept), eyes, hands))
        kept.set(word, ["a conversation of the phone"])
      ledger.checkAll(arrived, kept)
      for (const fault of [...ledger.faults].slice(told)) note(`    FAULT ${fault}`)
      note(`END ${arrived.size} words have arrived, ${kept.size} are kept, ${ledger.faults.size} faults`)
      expect([...ledger.faults], `WAY="${way.join("; ")}"`).toEqual([])
    },
    OPTIONS
  )
