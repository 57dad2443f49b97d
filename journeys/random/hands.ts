import type { Page } from "playwright-core"
import type { SandboxReady } from "../../sandbox/startSandbox.ts"
import type { AnyPhone, Found } from "../kit/anyPhone.ts"
import type { LateFiles } from "../kit/lateFiles.ts"
import { pastePicture } from "../kit/pastePicture.ts"
import { photographOf } from "../kit/photograph.ts"
import { untilKept } from "../kit/untilKept.ts"
import { Phone } from "../phone/phone.ts"
import { computersAround } from "./computers.ts"
import type { Eyes } from "./eyes.ts"
import { type Field, isPicture, type Ledger, PASTED } from "./ledger.ts"
import { isForNobody, type Office, PHONE_ITSELF } from "./office.ts"

/** How long she waits at most for a button that she expects. */
const PATIENCE_MS = 4000

const PHONE = { width: 390, height: 844 }
const TABLET = { width: 1180, height: 820 }

/** What the random lawyer can do. Each step notes in the ledger what she means by it. */
export const handsOn = (
  phone: AnyPhone,
  sandbox: SandboxReady,
  office: Office,
  eyes: Eyes,
  ledger: Ledger,
  lateFiles: LateFiles
) => {
  const { caseAt, hasNamesake } = office
  const { all, button, caseButton, casesList, field, isThere, look, see, text, unsentRows } = eyes

  const tap = (found: Found) => found.last().click({ timeout: PATIENCE_MS })

  let size = PHONE

  // Ways through the app.

  const back = async () => {
    await phone.goBack()
    await look(500)
  }
  /** Ends the app, whatever it is doing, and starts it anew. */
  const startAtOnce = async (path = "?tab=chats") => {
    // Another app hands nothing to one that has ended.
    if (ledger.awaited !== null) ledger.delete([ledger.awaited])
    ledger.awaited = null
    await phone.goto(`${sandbox.app}/${path}`)
    await all("tab", "工具")
      .or(button(/^返回|^关闭/))
      .first()
      .waitFor()
    await look(500)
  }
  const start = async (path?: string) => {
    await untilKept(phone)
    await startAtOnce(path)
  }
  /** Opens a screen as a notification does. A browser has none, and starts the app by the link. */
  const follow = async (path: string) => {
    if (phone instanceof Phone) phone.followLink(path)
    else await start(path)
    await look(700)
  }
  const openTab = async (name: string) => {
    if (phone instanceof Phone) phone.screen.keyboard.putAway()
    for (let steps = 0; steps < 10 && !(await isThere(all("tab", "工具"))); steps++) await back()
    await tap(all("tab", name))
    await look(400)
  }
  const openCase = async (place: string) => {
    const about = caseAt(place)
    const { client, computer } = about
    await openTab("案件")
    await tap(button(new RegExp(`^打开案件 ${client}${hasNamesake(about) ? `.*，${computer.label}$` : ""}`)))
    await look(400)
  }

  const show = async (next: typeof PHONE) => {
    size = next
    if (phone instanceof Phone) phone.changeDisplay(size)
    else await (phone as Page).setViewportSize(size)
    await look(700)
  }

  /** Opens the list of conversations, and counts what was not sent. */
  const listUnsent = async (): Promise<number> => {
    await follow("conversations")
    // A browser draws only the rows that are in sight, and these come last.
    if (!(phone instanceof Phone)) await (phone as Page).setViewportSize({ ...size, height: 6000 })
    await look(700)
    return unsentRows().count()
  }
  const openUnsent = async (row: number) => {
    await unsentRows().nth(row).click({ timeout: PATIENCE_MS })
    if (!(phone instanceof Phone)) await (phone as Page).setViewportSize(size)
    await look(500)
  }
  const linkTo = (what: string, place: string): string => {
    const { computer, projectId } = caseAt(place)
    const { environmentId } = computer
    if (what === "case") return `cases/${environmentId}/${encodeURIComponent(projectId)}`
    return `${what === "question" ? "chat" : "new/draft"}?${new URLSearchParams({ environmentId, projectId })}`
  }

  // The case of a question. A link may lead elsewhere while she chooses it.

  /** What stood in the fields below the open lists of cases. */
  const below = new Set<string>()

  const openList = async () => {
    const now = await see()
    for (const word of now?.words ?? []) below.add(word)
    await tap(caseButton())
    await look(400)
    return now
  }
  const pick = async (place: string) => {
    if (place === PHONE_ITSELF) await tap(casesList())
    else if (isForNobody(place)) await tap(button(`对话，在${place.split("@")[1]}上`))
    else {
      const about = caseAt(place)
      const { client, computer } = about
      await tap(button(new RegExp(`^${client}[^，]*，${hasNamesake(about) ? computer.label : ""}`)))
    }
    const now = await see()
    if (now === null) return null
    const isChosen = now.place === place || (isForNobody(now.place) && isForNobody(place))
    // Whatever else stands there now must have belonged to this place before.
    if (isChosen)
      ledger.move(
        now.words.filter((word) => below.has(word)),
        now.place
      )
    below.clear()
    return isChosen ? now : null
  }

  /** Takes a picture from the phone's own. If it comes late, she goes on meanwhile. */
  const choosePicture = async ({ place }: Field, isLate: boolean) => {
    await tap(button("添加附件"))
    await look(300)
    const choosing = phone.waitForEvent("filechooser")
    await tap(button("照片"))
    const chooser = await choosing
    if (isLate) await lateFiles.hold()
    const name = ledger.newWord("picture", place)
    if (isLate) ledger.awaited = name
    await chooser.setFiles(photographOf(name))
    return name
  }

  const steps = {
    write: async () => {
      const now = await see()
      if (now === null) return
      await field().click({ timeout: PATIENCE_MS })
      if (!(phone instanceof Phone)) await (phone as Page).keyboard.press("Control+End")
      await phone.keyboard.type(` ${ledger.newWord("word", now.place)}`)
    },
    photograph: async () => {
      const now = await see()
      if (now === null) return
      const name = await choosePicture(now, false)
      await button(new RegExp(`^移除 ${name}`))
        .last()
        .waitFor({ timeout: 10_000 })
    },
    /** The picture comes only with `hand-out`. */
    "photograph-late": async () => {
      const now = await see()
      if (now !== null && ledger.awaited === null) await choosePicture(now, true)
    },
    "hand-out": async () => {
      await lateFiles.handOut()
      await look(700)
      ledger.awaited = null
    },
    paste: async () => {
      const now = await see()
      if (now === null || !ledger.paste(now.place)) return
      await field().click({ timeout: PATIENCE_MS })
      await pastePicture(phone, photographOf(PASTED))
    },
    erase: async () => {
      const now = await see()
      if (now === null) return
      await field().fill("")
      ledger.delete(now.words.filter((word) => !isPicture(word)))
    },
    send: async () => {
      const send = button(/^(?:发送|排队|开始任务)$/)
      if ((await isThere(send)) && !(await send.last().isDisabled())) await tap(send)
      await look(1000)
    },
    /** The app ends so many milliseconds after the press. */
    "send-and-end": async (milliseconds: string) => {
      await untilKept(phone)
      await tap(button(/^(?:发送|排队|开始任务)$/))
      await phone.waitForTimeout(Number(milliseconds))
      await startAtOnce()
    },
    choose: async (place: string) => {
      const before = await openList()
      const now = await pick(place)
      if (before && now) ledger.checkMoved(before, now)
    },
    "open-list": openList,
    pick,
    "take-out": async () => {
      const before = await see()
      await tap(button("不关联案件"))
      const now = await see()
      if (now && isForNobody(now.place))
        ledger.move(
          now.words.filter((word) => before?.words.includes(word)),
          now.place
        )
      if (before && now && isForNobody(now.place)) ledger.checkMoved(before, now)
    },
    "choose-model": async () => {
      await tap(button(/^选择模型/))
      await look(400)
      await tap(text("梧岚 快速版"))
      await tap(button("保存会话设置"))
    },

    "ask-in": async (place: string) => {
      await openCase(place)
      await tap(button("问本案"))
    },
    "ask-about-paper": async (place: string) => {
      await openCase(place)
      await tap(all("tab", /^材料/))
      await tap(button(new RegExp(`^${caseAt(place).paper}`)))
      await look(400)
      await tap(button("问这份"))
    },
    "ask-about-result": async () => {
      await openTab("工具")
      await tap(button(/计算器$/))
      await tap(button(/^诉讼费/))
      await look(300)
      await all("textbox", "诉讼标的额").fill("300000")
      await tap(button("查看明细"))
      await look(300)
      await tap(button("问律助"))
    },
    "ask-from-list": async () => {
      await follow("conversations")
      await tap(button("新会话"))
    },
    "ask-at-computer": async (place: string) => {
      await follow("computer?tab=cases")
      await tap(button("新对话"))
      await look(400)
      await pick(place)
    },
    "open-unsent": async (which: string) => {
      const count = await listUnsent()
      if (count > 0) await openUnsent(Number(which) % count)
    },
    /** Deletes a draft or a waiting task in the list, after a look at what is in it. */
    discard: async (which: string) => {
      const count = await listUnsent()
      if (count === 0) return
      await openUnsent(Number(which) % count)
      const words = (await see())?.words ?? []
      const title = `.*(?:${words.join("|")})`
      await listUnsent()
      // The task may have become a conversation meanwhile.
      if (words.length === 0 || !(await isThere(unsentRows(title)))) return
      await tap(button(new RegExp(`^更多：${title}`)))
      await tap(all("menuitem", /^放弃$|^删除$/))
      await look(700)
      const isPerhapsSent = await isThere(text(/可能已经送到/))
      await tap(button(/^放弃$|^删除$/))
      await look(700)
      if (!(await isThere(unsentRows(title)))) ledger.delete(words, isPerhapsSent)
    },

    back,
    tab: async (name: string) => {
      if (await isThere(all("tab", name))) await tap(all("tab", name))
    },
    follow: (where: string) => {
      const [what = "", place = ""] = where.split(" ")
      const paths: Readonly<Record<string, string>> = { cases: "?tab=cases", calculator: "tools/calculator" }
      return follow(paths[what] ?? linkTo(what, place))
    },
    restart: () => start(),
    fold: (how: string) => show(how === "open" ? TABLET : PHONE),
    /** She holds a folded phone upright. */
    turn: async () => {
      if (size !== PHONE) await show({ width: size.height, height: size.width })
    },
    "go-offline": () => phone.context().setOffline(true),
    "go-online": () => phone.context().setOffline(false)
  } satisfies Readonly<Record<string, (about: string) => Promise<unknown>>>

  const computers = computersAround(phone, sandbox, office, eyes, ledger, { openTab, tap })
  return { ...steps, ...computers, listUnsent, openTab, openUnsent, start, tap, goTo: follow }
}

export type Hands = ReturnType<typeof handsOn>
