import type {
  WsVeskoraAssistantAnswerRpc,
  WsVeskoraAssistantDecideRpc,
  WsVeskoraAssistantSendPromptRpc
} from "@quarnix/contracts/product/assistantMethods"
import {
  type VeskoraAssistantCard,
  type VeskoraAssistantMessage,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import * as Schema from "effect/Schema"
import { randomUUID } from "node:crypto"
import * as path from "node:path"
import { shortAnswer } from "../agent/shortAnswer.ts"
import { layIntoCase, type SpokenText } from "../capture/layIntoCase.ts"
import { isNamedIn } from "../cases/isNamedIn.ts"
import type { Computer } from "../computer.ts"
import { Refused } from "../refusal.ts"
import { localDay } from "../workbench/workbench.ts"
import { awakeCards } from "./awakeCards.ts"
import { caseOf, chosenOnCard, labelsOf, optionsOf } from "./chosenOnCard.ts"
import { enterDates, withdrawDates } from "./enterDates.ts"
import { sampleCards, seedSteward } from "./seedSteward.ts"
import { stewardReply } from "./stewardReply.ts"

type InputOf<Rpc extends { readonly payloadSchema: { readonly Type: unknown } }> =
  Rpc["payloadSchema"]["Type"]

const Ids = Schema.Array(Schema.String)

const ONLY_HERE = new Set(["mail_send", "browser_act", "local_fs_trash", "computer_act"])

const TIERS = new Set(["auto", "instruct", "ask", "human_only"])

const LISTS = ["waiting", "doing", "doneToday", "infoCards", "snoozed"] as const

/** How many times `paceMs` the steward's whole answer takes. */
const ANSWER_PACES = 25
/** How many of these pass before its first words. */
const THINKING_PACES = 5

/**
 * Says what was done: the lawyer's choices on the card, if there were any. Otherwise its headline without the question, so
 * that "拟归档：传票，待您确认。" becomes "已办 传票".
 */
const doneSummary = ({ headline }: VeskoraAssistantCard, chosen: ReadonlyArray<string>): string => {
  if (chosen.length > 0) return `已办：${chosen.join("；")}`
  const asked = headline.map(({ text }) => text).join("")
  return `已办 ${asked.replace(/^拟[^：]*：|，待您确认。?$/g, "")}`.trim()
}

type StewardsComputer = Pick<
  Computer,
  "attachments" | "caseFolders" | "documents" | "kind" | "orchestration" | "paceMs"
>

/** The assistant that watches all cases of one computer. */
export class Steward {
  readonly #computer: StewardsComputer

  constructor(computer: StewardsComputer) {
    this.#computer = computer
  }

  snapshot(): VeskoraAssistantSnapshot {
    const now = Date.now()
    return { ...this.#soFar(now), generatedAt: new Date(now).toISOString(), today: localDay(now) }
  }

  decide({ cardId, commandId, decision, patch, version }: InputOf<typeof WsVeskoraAssistantDecideRpc>) {
    return this.#once(commandId, cardId, () => {
      const card = this.#current(cardId, version)
      if ((decision === "approve" || decision === "retry") && ONLY_HERE.has(card.kind)) {
        throw new Refused("这件事要在电脑上确认。")
      }
      const at = new Date().toISOString()
      const next = { ...card, version: version + 1, updatedAt: at }
      switch (decision) {
        case "approve":
        case "retry": {
          const chosen = chosenOnCard(this.#computer, card, patch)
          if (card.kind === "note_file" && patch?.projectId !== undefined) {
            layIntoCase(this.#computer, patch.projectId, { commandId, ...(card.payload as SpokenText) })
          }
          enterDates(this.#computer, card)
          // The steward's only card with a scope asks for leave to enter deadlines by itself.
          if (patch?.scope === "global") this.#changeTier("deadlines", "auto")
          return this.#file({
            ...next,
            status: "done",
            settledAt: at,
            result: { summary: doneSummary(card, chosen), canUndo: true }
          })
        }
        case "snooze": {
          const snoozedUntil = patch?.snoozeUntil ?? ""
          if (!(Date.parse(snoozedUntil) > Date.now())) throw new Refused("提醒时间已经过去。")
          return this.#file({ ...next, status: "snoozed", snoozedUntil })
        }
        case "dismiss":
          this.#computer.documents.write("steward-dismissed", Ids, [...this.#dismissed(), cardId])
          return this.#file({ ...next, status: "dismissed" })
        case "undo":
          withdrawDates(this.#computer, cardId)
          if (card.kind === "autonomy_grant") this.#changeTier("deadlines", "ask")
          return this.#file({ ...next, status: "pending", settledAt: null, result: null })
      }
    })
  }

  answer({ cardId, commandId, optionIds, text, version }: InputOf<typeof WsVeskoraAssistantAnswerRpc>) {
    return this.#once(commandId, cardId, () => {
      const card = this.#current(cardId, version)
      const answer = [labelsOf(optionsOf(card), optionIds), text].filter(Boolean).join("、")
      if (answer === "") throw new Refused("还没有作答。")
      const settledAt = new Date().toISOString()
      return this.#file({
        ...card,
        version: version + 1,
        status: "done",
        settledAt,
        result: { summary: `已作答：${answer}`, canUndo: false }
      })
    })
  }

  sendPrompt({
    attachmentIds = [],
    commandId,
    projectId,
    text
  }: InputOf<typeof WsVeskoraAssistantSendPromptRpc>) {
    this.#once(commandId, null, () => {
      const { documents, orchestration } = this.#computer
      const about =
        projectId == null
          ? orchestration.projects.values().find(isNamedIn(text))
          : caseOf(this.#computer, projectId)
      const attachments = (attachmentIds ?? []).map((each) => {
        const { id, name } = this.#computer.attachments.find(each)
        return { id, name, extension: path.extname(name).slice(1) }
      })
      if (text.includes("所有卡片")) sampleCards(this.#firstDay()).forEach((card) => this.bring(card))
      this.#say("user", text, "running", attachments)
      // The answer stays the same if the calendar changes while it is shown.
      documents.write("steward-known", Schema.String, shortAnswer(this.#computer, text, about))
    })
    return { ok: true, snapshot: this.snapshot() }
  }

  /** Breaks off what is being answered. */
  cancel() {
    this.#change(() => ({ ...this.#soFar(Date.now()), conversationStatus: "idle" }))
    return { ok: true }
  }

  retry() {
    const asked = this.snapshot().messages?.findLast(({ role }) => role === "user")
    if (asked === undefined) throw new Refused("还没有可以重试的问题。")
    this.#say("user", asked.content, "running")
    return { ok: true, snapshot: this.snapshot() }
  }

  runPatrol(commandId: string) {
    this.#once(commandId, null, () => {
      const at = new Date().toISOString()
      this.#say("assistant", stewardReply("盘点", this.#firstDay(), this.#computer.kind.cases), "idle")
      this.#change((snapshot) => ({
        ...snapshot,
        patrol: { ...snapshot.patrol, lastRunAt: at, lastTrigger: "manual" }
      }))
    })
    return { ok: true, patrol: this.snapshot().patrol }
  }

  toggleRoutine(routineId: string, enabled: boolean) {
    if (!this.#read().routines.some(({ id }) => id === routineId)) throw new Refused("没有这项跟进。")
    this.#change((snapshot) => ({
      ...snapshot,
      routines: snapshot.routines.map((each) => (each.id === routineId ? { ...each, enabled } : each))
    }))
    return { ok: true, routines: this.snapshot().routines }
  }

  setTier(ruleId: string, tier: string) {
    const isKnown = this.#read().rules?.some(({ id }) => id === ruleId) === true
    if (!isKnown || !TIERS.has(tier)) throw new Refused("没有这种权限。")
    this.#changeTier(ruleId, tier)
    return { ok: true, rules: this.snapshot().rules ?? [] }
  }

  historyDay(date: string) {
    const day = this.snapshot().historyDays?.find((each) => each.date === date)
    const said = (id: string, role: string, content: string, time: string) => ({
      id: `${date}-${id}`,
      role,
      content,
      createdAt: `${date}T${time}:00Z`
    })
    return {
      date,
      summary: day?.summary ?? null,
      messages: day
        ? [
            said("ask", "user", "借款案的举证期限登记了吗？", "02:00"),
            said("reply", "assistant", "登记好了，通话录音的文字稿要赶在那之前提交。", "02:01")
          ]
        : []
    }
  }

  #changeTier(ruleId: string, tier: string): void {
    this.#change((snapshot) => ({
      ...snapshot,
      rules: (snapshot.rules ?? []).map((each) => (each.id === ruleId ? { ...each, tier } : each))
    }))
  }

  /** The day from which the dates on the steward's cards are counted. */
  #firstDay(): number {
    return this.#computer.documents.readOr("steward-first-day", Schema.Number, () => Date.now())
  }

  #read(): VeskoraAssistantSnapshot {
    const { documents, kind } = this.#computer
    return awakeCards(
      documents.readOr("steward", VeskoraAssistantSnapshot, () => {
        const firstDay = this.#firstDay()
        return seedSteward(firstDay, kind.cases, kind.steward?.(firstDay))
      }),
      Date.now()
    )
  }

  #change(next: (snapshot: VeskoraAssistantSnapshot) => VeskoraAssistantSnapshot): void {
    this.#computer.documents.write("steward", VeskoraAssistantSnapshot, next(this.#settled(Date.now())))
  }

  /**
   * The snapshot to store. While an answer is still growing, nothing of it is stored: what has been said follows from the
   * clock.
   */
  #settled(now: number): VeskoraAssistantSnapshot {
    const shown = this.#soFar(now)
    return shown.conversationStatus === "running" ? this.#read() : shown
  }

  /** The snapshot with as much of the steward's answer as it has said by now. */
  #soFar(now: number): VeskoraAssistantSnapshot {
    const snapshot = this.#read()
    const asked = snapshot.messages?.at(-1)
    if (snapshot.conversationStatus !== "running" || asked === undefined) return snapshot
    const askedAt = Date.parse(asked.createdAt)
    const paces = (now - askedAt) / this.#computer.paceMs
    if (paces < THINKING_PACES) return snapshot
    const said = Math.min(1, (paces - THINKING_PACES) / (ANSWER_PACES - THINKING_PACES))
    const content = stewardReply(
      asked.content,
      this.#firstDay(),
      this.#computer.kind.cases,
      asked.attachments?.map(({ name }) => name),
      this.#computer.documents.readOr("steward-known", Schema.String, () => "")
    )
    const reply = {
      id: `${asked.id}-reply`,
      role: "assistant",
      content: content.slice(0, Math.ceil(said * content.length)),
      createdAt: new Date(askedAt + THINKING_PACES * this.#computer.paceMs).toISOString()
    }
    return {
      ...snapshot,
      conversationStatus: said < 1 ? "running" : "idle",
      messages: [...snapshot.messages!, reply]
    }
  }

  #say(
    role: string,
    content: string,
    conversationStatus: string,
    attachments: NonNullable<VeskoraAssistantMessage["attachments"]> = []
  ): void {
    const message = {
      id: randomUUID(),
      role,
      content,
      createdAt: new Date().toISOString(),
      ...(attachments.length > 0 && { attachments })
    }
    this.#change((snapshot) => ({
      ...snapshot,
      conversationStatus,
      messages: [...(snapshot.messages ?? []), message]
    }))
  }

  /** The cards that were turned down. No list has them any more. */
  #dismissed(): ReadonlyArray<string> {
    return this.#computer.documents.readOr("steward-dismissed", Ids, () => [])
  }

  #find(cardId: string): VeskoraAssistantCard | undefined {
    const snapshot = this.#read()
    return LISTS.flatMap((list) => snapshot[list] ?? []).find(({ id }) => id === cardId)
  }

  #current(cardId: string, version: number): VeskoraAssistantCard {
    const card = this.#find(cardId)
    if (card === undefined) {
      const isDismissed = this.#dismissed().includes(cardId)
      throw new Refused(isDismissed ? "这件事已经在别处点了“不用”。" : "这张卡片已经不在了。")
    }
    if (card.version !== version) throw new Refused("这张卡片已经更新，请看过新的内容再决定。")
    return card
  }

  /** Adds a new card that waits for the lawyer. */
  bring(card: VeskoraAssistantCard): void {
    this.#file(card)
  }

  /** Moves a card to the list that fits its status. */
  #file(card: VeskoraAssistantCard): void {
    const others = (cards: ReadonlyArray<VeskoraAssistantCard> = []) =>
      cards.filter(({ id }) => id !== card.id)
    const withIt = (cards: ReadonlyArray<VeskoraAssistantCard> | undefined, status: string) =>
      card.status === status ? [card, ...others(cards)] : others(cards)
    this.#change((snapshot) => {
      const waiting = withIt(snapshot.waiting, "pending")
      return {
        ...snapshot,
        waiting,
        waitingCount: waiting.length,
        doneToday: withIt(snapshot.doneToday, "done"),
        snoozed: withIt(snapshot.snoozed, "snoozed"),
        infoCards: others(snapshot.infoCards)
      }
    })
  }

  /** Carries out a command once, however often it arrives, whether over a socket or out of the mailbox. */
  #once(commandId: string, cardId: string | null, act: () => void) {
    const { documents } = this.#computer
    const done = documents.readOr("steward-done", Ids, () => [])
    if (!done.includes(commandId)) {
      act()
      documents.write("steward-done", Ids, [...done, commandId])
    }
    const card = cardId === null ? undefined : this.#find(cardId)
    return { ok: true, ...(card && { card }) }
  }
}
