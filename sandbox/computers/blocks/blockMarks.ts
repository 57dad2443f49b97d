import type { VeskoraBlockActionInput } from "@quarnix/contracts/product/threadActions"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { randomUUID } from "node:crypto"
import type { Computer } from "../computer.ts"
import { WORKBENCH } from "../orchestration/seedConversations.ts"
import { Workbench } from "../workbench/workbench.ts"
import { checkProvision } from "./provisions.ts"

const DAY_MINUTES = 24 * 60

/** What can be done in the case with blocks of some kinds, and what is said once it is done. */
const ACTIONS: Readonly<Record<string, { readonly of: ReadonlyArray<string>; readonly done: string }>> = {
  calendar: { of: ["steps"], done: "已加入日程" },
  task: { of: ["steps", "checklist"], done: "已建任务" },
  fact: { of: ["timeline"], done: "已确认为案件事实" },
  evidence: { of: ["evidence"], done: "已加入证据清单" },
  artifact: { of: ["calc"], done: "已存为文书" },
  "verify-citation": { of: ["citation"], done: "" }
}

export const BLOCK_ACTIONS = Object.keys(ACTIONS)

const Mark = Schema.Struct({
  id: Schema.String,
  label: Schema.String,
  at: Schema.String,
  extra: Schema.optionalKey(Schema.Record(Schema.String, Schema.Unknown))
})
const Marks = Schema.Record(Schema.String, Mark)

type Item = Readonly<Record<string, unknown>>

/** The block with this number among all blocks of a message, counted from 0. */
const blockAt = (text: string, ordinal: number) => {
  const [, kind, body] = [...text.matchAll(/^\s*```veskora:(\w+).*\n([^]*?)\n\s*```\s*$/gim)][ordinal] ?? []
  if (kind === undefined || body === undefined) return undefined
  const { items = [] } = JSON.parse(body) as { readonly items?: ReadonlyArray<Item> }
  return { kind, items }
}

/** The day that the lawyer picked for a step, and how many minutes before it she is to be reminded. */
const Appointment = Schema.Struct({
  date: Schema.String.check(Schema.isPattern(/^\d{4}-\d\d-\d\d$/)),
  reminderOffsets: Schema.Array(Schema.Int)
})

const reminderLabel = (minutes: number) =>
  minutes % DAY_MINUTES === 0 ? `提前 ${minutes / DAY_MINUTES} 天提醒` : `提前 ${minutes} 分钟提醒`

const failed = (code: string) => ({ ok: false, code })

/** What is recorded of the blocks of one conversation. */
export class BlockMarks {
  readonly #computer: Computer

  constructor(computer: Computer) {
    this.#computer = computer
  }

  of(threadId: string): typeof Marks.Type {
    return this.#computer.documents.readOr(`block-marks/${threadId}`, Marks, () => ({}))
  }

  /** Once, however often it is asked for: who got no answer asks again. */
  act(request: VeskoraBlockActionInput) {
    const { action, blockOrdinal, itemIndex, messageId, threadId } = request
    const thread = this.#computer.orchestration.threads.get(threadId)
    const block = blockAt(thread?.messages.find(({ id }) => id === messageId)?.text ?? "", blockOrdinal)
    const item = block?.items[itemIndex ?? 0]
    if (thread === undefined || block === undefined || item === undefined) return failed("not_found")
    if (ACTIONS[action]?.of.includes(block.kind) !== true) return failed("unsupported")
    // Outside of a case there is nothing that could be added to it. A law reads the same everywhere.
    if (thread.projectId === WORKBENCH && action !== "verify-citation") return failed("no_project")

    const known = this.of(threadId)
    const place = [
      threadId,
      messageId,
      `m${blockOrdinal}`,
      action,
      ...(itemIndex === undefined ? [] : [itemIndex])
    ]
    const key = `veskora.block-actions.${place.join(".")}`
    const recorded = known[key]
    if (recorded !== undefined && recorded.extra?.["status"] !== "unavailable")
      return { ok: true, mark: recorded }
    const outcome = this.#carryOut(request, thread.projectId, itemIndex === undefined ? block.items : [item])
    if (outcome === null) return failed("failed")
    const mark = { id: randomUUID(), at: new Date().toISOString(), ...outcome }
    this.#computer.documents.write(`block-marks/${threadId}`, Marks, { ...known, [key]: mark })
    return { ok: true, mark }
  }

  /** Does it, and returns what the lawyer is told. Null if the phone did not send all that it needs. */
  #carryOut({ action, input }: VeskoraBlockActionInput, projectId: string, items: ReadonlyArray<Item>) {
    const workbench = new Workbench(this.#computer)
    const label = ACTIONS[action]!.done
    const titleOf = ({ text, title }: Item) => String(title ?? text)
    const [first = {}] = items
    switch (action) {
      case "verify-citation":
        return checkProvision(
          String(first["law"] ?? ""),
          String(first["article"] ?? ""),
          String(first["text"] ?? "")
        )
      case "calendar": {
        const appointment = Option.getOrNull(Schema.decodeUnknownOption(Appointment)(input))
        if (appointment === null) return null
        const { date, reminderOffsets } = appointment
        workbench.createEvent({
          title: titleOf(first),
          kind: "deadline",
          projectId,
          date,
          time: null,
          location: ""
        })
        return { label: [label, ...reminderOffsets.map(reminderLabel)].join("，") }
      }
      case "task":
        for (const item of items) {
          if (item["done"] !== true) workbench.createTask({ projectId, title: titleOf(item), dueOn: null })
        }
        return { label }
      default:
        return { label }
    }
  }
}
