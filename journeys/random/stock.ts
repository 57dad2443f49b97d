import type { SandboxReady } from "../../sandbox/startSandbox.ts"
import type { AnyPhone } from "../kit/anyPhone.ts"
import { phonesAt } from "../kit/pairing.ts"
import { consoleOf } from "../kit/sandboxConsole.ts"
import type { Eyes } from "./eyes.ts"
import type { Hands } from "./hands.ts"
import { type Field, isPicture, type Ledger } from "./ledger.ts"
import { type Office, PHONE_ITSELF } from "./office.ts"

/** How long a waiting task may take to go out, once its screen is left. */
const GONE_WITHIN_MS = 8000

/**
 * Looks through the whole phone for what was not sent: the list of conversations, and the field for the next question. What waits
 * for its computer goes out first. Answers where each word stands.
 */
export const takeStock = async (
  phone: AnyPhone,
  sandbox: SandboxReady,
  { computers, paired }: Office,
  { button, casesList, field, look, see, text, isThere, caseButton }: Eyes,
  { addComputer, fold, goTo, "hand-out": handOut, listUnsent, openTab, openUnsent, start, tap }: Hands,
  ledger: Ledger,
  note: (text: string) => void
): Promise<Map<string, ReadonlyArray<string>>> => {
  const kept = new Map<string, ReadonlyArray<string>>()
  const find = (found: Field, where: string) => {
    note(`${where}: ${found.place}: ${found.words.join(" ")}`)
    ledger.checkField(found, where)
    for (const word of found.words) kept.set(word, [...(kept.get(word) ?? []), where])
  }

  await handOut()
  await consoleOf(sandbox).makeWell()
  await phone.context().setOffline(false)
  await fold("closed")
  await start()
  for (const computer of computers) if (!paired.has(computer)) await addComputer(computer)
  for (const computer of computers)
    while ((await phonesAt(sandbox, computer)) === 0) await phone.waitForTimeout(100)
  await look(3000)

  for (let row = 0, count = await listUnsent(); row < count;) {
    await openUnsent(row)
    const now = await see()
    const waits = await isThere(text(/自动发出|正在发送/))
    const before = count
    const until = Date.now() + (waits ? GONE_WITHIN_MS : 0)
    do count = await listUnsent()
    while (count === before && Date.now() < until)
    // Once the task has become a conversation, the next one stands in its row.
    if (count < before) continue
    if (now !== null) find(now, `row ${row + 1} of the list`)
    row++
  }

  // The draft of this field may be in the list, too. What the phone is to answer need not be: the field shows one question after
  // the other, as each is deleted.
  await goTo("?tab=chats")
  for (let looks = 0; looks < 8; looks++) {
    const now = await see()
    if (now === null) break
    find({ ...now, words: now.words.filter((word) => !kept.has(word)) }, "the field of the tab")
    if (now.place === PHONE_ITSELF && now.words.length === 0) break
    await field().fill("")
    for (const picture of now.words.filter(isPicture)) await tap(button(new RegExp(`^移除 ${picture}`)))
    if (now.place === PHONE_ITSELF) {
      await openTab("案件")
      await openTab("会话")
    } else {
      await tap(caseButton())
      await look(400)
      await tap(casesList())
    }
  }
  return kept
}

/** If the app ends before the phone has its answer, the question stands in a conversation of the phone, to be asked again. */
export const findUnanswered = async (
  words: ReadonlyArray<string>,
  { button, isThere, look, text }: Eyes,
  { goTo }: Hands
): Promise<ReadonlyArray<string>> => {
  const found = new Set<string>()
  const rows = button(/ (?:\d+:\d+|回答中)$/)
  await goTo("quick")
  for (let row = 0, count = words.length && (await rows.count()); row < count; row++) {
    await rows.nth(row).click()
    await look(1000)
    for (const word of words)
      if (await isThere(text(new RegExp(word)).or(button(new RegExp(word))))) found.add(word)
    await goTo("quick")
  }
  return [...found]
}
