import type { AnyPhone, Found, Role } from "../kit/anyPhone.ts"
import type { SandboxComputer } from "../kit/sandboxConsole.ts"
import { type Field, isPicture, type Ledger, wordsIn } from "./ledger.ts"
import { type Case, type Office, outsideOfCases, PHONE_ITSELF } from "./office.ts"

/** Starts of texts that only an unsent question has. Then come its own words, so that the list shows some of them. */
const BEGINNINGS = "关于《|我用手机"

/** What the random lawyer can find on the screen. */
export const eyesOn = (phone: AnyPhone, { cases, computers, hasNamesake }: Office, ledger: Ledger) => {
  const all = (role: Role, name: string | RegExp): Found =>
    phone
      .getByRole(role, { name, ...(typeof name === "string" && { exact: true }) })
      .filter({ visible: true })
  const button = (name: string | RegExp) => all("button", name)
  const text = (words: string | RegExp) => phone.getByText(words).filter({ visible: true })
  const isThere = async (found: Found): Promise<boolean> => (await found.count()) > 0
  const look = (milliseconds = 250) => phone.waitForTimeout(milliseconds)

  const field = () => all("textbox", "消息").last()
  const casesList = () => button("对话，不需要电脑")
  const isListOpen = async () => (await isThere(casesList())) || isThere(all("heading", "选择案件"))
  const caseButton = () => button(/^选择案件$|^案件：/)

  /**
   * Whether the screen names this case for the question. Above the field of a new question, the case is a button. On the sheet of
   * a draft it is a text.
   */
  const isNamed = async (each: Case, isSheet: boolean) => {
    const { client, computer } = each
    const { label } = computer
    if (!isSheet) {
      const named = hasNamesake(each) ? `(?:${label}.*${client}|${client}.*${label})` : client
      return isThere(button(new RegExp(`^案件：.*${named}`)))
    }
    if (!hasNamesake(each)) return isThere(text(new RegExp(`^${client}`)))
    return isThere(text(new RegExp(`^${label} · ${client}`)))
  }

  /** Whether the screen names this computer for a question that is about no client. */
  const isAsked = async ({ label }: SandboxComputer, isSheet: boolean) => {
    if (!isSheet) return isThere(button(new RegExp(`^电脑：(?:.+ · )?${label}`)))
    return (await isThere(text(/^对话$/))) && (await isThere(text(new RegExp(`^${label}`))))
  }

  /** Whether the field is on the sheet of a draft. While it waits for a picture, its button has the same name everywhere. */
  const isOnSheet = async (): Promise<boolean> =>
    (await isThere(button("开始任务"))) ||
    ((await isThere(all("heading", /^新会话$|^待发送$/))) && !(await isThere(button("历史对话"))))

  /** Reads the field of a new question. Null where none can be written, as in a conversation. */
  const readField = async (): Promise<Field | null> => {
    if (!(await isThere(field())) || (await isThere(button("会话设置")))) return null
    const isSheet = await isOnSheet()
    let place = PHONE_ITSELF
    for (const computer of computers) if (await isAsked(computer, isSheet)) place = outsideOfCases(computer)
    for (const each of cases) if (await isNamed(each, isSheet)) place = each.place
    const words = [...wordsIn(await field().innerText())].filter((word) => !isPicture(word))
    for (const picture of ledger.pictures())
      if (await isThere(button(new RegExp(`^移除 ${picture}`)))) words.push(picture)
    const awaits = await isThere(button("正在读取图片"))
    if (awaits && ledger.awaited !== null) words.push(ledger.awaited)
    return { place, words, awaitsNothing: awaits && ledger.awaited === null }
  }

  /** Reads the field once the screen has come to rest. */
  const see = async (): Promise<Field | null> => {
    let before: string | undefined
    for (let looks = 0; ; looks++) {
      // The screen may change while she reads it.
      const now = await readField().catch(() => null)
      const seen = JSON.stringify(now)
      if (seen === before || looks > 8) return now
      before = seen
      await look()
    }
  }

  /** Drafts and waiting tasks among the conversations, whose names end with their computer. */
  const unsentRows = (titles = `.*(?:w\\d+x|个附件$)|${BEGINNINGS}`): Found => {
    const places = [...computers.map(({ label }) => label), "手机"].join("|")
    return button(new RegExp(`^(?!更多|移除|.*，(?:${places})(?: 离线)?$)(?:${titles})`))
  }

  return {
    all,
    button,
    caseButton,
    casesList,
    field,
    isListOpen,
    isThere,
    look,
    readField,
    see,
    text,
    unsentRows
  }
}

export type Eyes = ReturnType<typeof eyesOn>
