import type { QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import type { QuickPacket } from "@quarnix/contracts/ai/quickSyncPackets"
import type { ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import { randomUUID } from "node:crypto"
import type { Mailbox } from "../../mailbox/mailbox.ts"
import type { Computer } from "../computer.ts"
import { pastTurn } from "../orchestration/pastTurn.ts"
import { threadCreated, WORKBENCH } from "../orchestration/seedConversations.ts"
import { QuickCopies, type QuickCopy } from "./quickCopies.ts"
import { type BadLetter, QuickLetters } from "./quickLetters.ts"

const QUESTIONS = ["举证期限怎么算？", "财产保全要交多少担保？", "管辖异议最晚什么时候提？"]

const MANY = 2000

/** A busy computer shows a conversation in its case only after a while. */
export const LATE_IN_CASE = "late-in-case"
const LATE_MS = 15_000

/** The quick conversations of a computer, and what its user does with them. */
export class QuickDesk {
  readonly #computer: Computer
  readonly #copies: QuickCopies
  readonly #letters: QuickLetters

  constructor(computer: Computer, mailbox: Mailbox) {
    this.#computer = computer
    this.#copies = new QuickCopies(computer)
    this.#letters = new QuickLetters(computer, mailbox)
  }

  get opened(): ReadonlyArray<string> {
    return this.#letters.opened
  }

  get copies(): ReadonlyArray<QuickCopy> {
    return this.#copies.all
  }

  fetch(): Promise<void> {
    return this.#letters.fetch((packet) => this.#copies.take(packet))
  }

  sendBad(kind: BadLetter): Promise<void> {
    return this.#letters.sendBad(kind)
  }

  /** Asks something, in a conversation of its own. */
  async ask(text = QUESTIONS[this.#copies.all.length % QUESTIONS.length]!): Promise<QuickCopy> {
    const now = new Date().toISOString()
    const { deviceId } = this.#computer.relayDesk
    const id = randomUUID()
    const meta = {
      id,
      title: text.replace("？", ""),
      titleUpdatedAt: now,
      createdAt: now,
      createdBy: { role: "desktop", deviceId, label: this.#computer.label }
    } as const
    return this.#tell({ meta, turns: [this.#turn(id, text, now)] })
  }

  /** What a lawyer has asked over the years. */
  async askMuch(): Promise<void> {
    for (let question = 1; question <= MANY; question++)
      await this.ask(`第 ${question} 个问题，关于举证期限？`)
  }

  /** Goes on with the conversation that began last. */
  async goOn(text = "再说详细一点"): Promise<void> {
    const last = this.copies.at(-1)
    if (last === undefined) return
    const turn = this.#turn(last.meta.id, text, new Date().toISOString())
    await this.#tell({ ...last, turns: [...last.turns, turn] })
  }

  async deleteLast(): Promise<void> {
    const id = this.copies.at(-1)?.meta.id
    if (id === undefined) return
    this.#copies.delete(id)
    await this.#tellEnd({
      ...this.#packet("quick.delete"),
      conversation: { id },
      deletedAt: new Date().toISOString()
    })
  }

  /** Files it in a case, where it becomes a conversation like the others. Answers whether it was here. */
  intoCase(id: ThreadId, projectId: ProjectId): boolean {
    const copy = this.#copies.find(id)
    const { orchestration, relayDesk } = this.#computer
    const project = orchestration.projects.get(projectId)
    if (copy === undefined || project === undefined) return false
    this.#copies.intoCase(id, projectId)
    const began = Date.parse(copy.meta.createdAt)
    const moments = [
      threadCreated(id, projectId, copy.meta.title, began),
      ...copy.turns.flatMap(({ answer, user }, index) => {
        const asked = Date.parse(user.createdAt)
        // Some are answered in the same moment, and conversations are read in the order of time.
        const answered = Math.max(asked + 1, Date.parse(answer.completedAt))
        const turn = { daysAgo: 0, ask: user.text, answer: answer.text }
        return pastTurn({ threadId: id, count: index + 1, turn, asked, answered })
      })
    ]
    const at = new Date().toISOString()
    const record = () =>
      orchestration.record(
        moments.flatMap(({ drafts }) => drafts),
        { commandId: null, at }
      )
    if (this.#computer.faults.isOn(LATE_IN_CASE)) this.#later(record)
    else record()
    void this.#tellEnd({
      ...this.#packet("quick.transfer"),
      conversation: { id },
      project: { id: projectId, title: project.title },
      owner: { mailboxId: relayDesk.deviceId, label: this.#computer.label },
      transferredAt: at
    })
    return true
  }

  moveLast(): void {
    const last = this.copies.at(-1)
    const project = this.#computer.orchestration.projects.values().find(({ id }) => id !== WORKBENCH)
    if (last && project) this.intoCase(last.meta.id as ThreadId, project.id)
  }

  /** By the clock, which tests set. */
  #later(act: () => void): void {
    const due = Date.now() + LATE_MS
    const timer = setInterval(() => {
      if (Date.now() < due) return
      clearInterval(timer)
      act()
    }, 100)
  }

  /** Computers of the first version keep it to themselves when something is deleted or moved. */
  async #tellEnd(packet: QuickPacket): Promise<void> {
    const { veskoraConversationSync: sync } = this.#computer.descriptor.capabilities
    if ((sync?.version ?? 0) >= 2) await this.#letters.send(packet)
  }

  async #tell(copy: QuickCopy): Promise<QuickCopy> {
    this.#copies.write(copy)
    const { meta: conversation, turns } = copy
    await this.#letters.send({ ...this.#packet("quick.sync"), conversation, turns })
    return copy
  }

  #packet<Kind extends QuickPacket["kind"]>(kind: Kind) {
    const { label, relayDesk } = this.#computer
    return { v: 1, kind, from: { role: "desktop", mailboxId: relayDesk.deviceId, label } } as const
  }

  #turn(conversationId: string, text: string, createdAt: string): QuickTurn {
    const { label, relayDesk } = this.#computer
    return {
      id: randomUUID(),
      conversationId,
      ranOn: "desktop",
      deviceId: relayDesk.deviceId,
      deviceLabel: label,
      user: { text, createdAt, attachments: [] },
      answer: { text: `${label}的回答：${text}`, status: "completed", completedAt: createdAt },
      steps: []
    }
  }
}
