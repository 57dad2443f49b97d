import type { VeskoraBlockActionInput } from "@quarnix/contracts/product/threadActions"
import * as Schema from "effect/Schema"
import { randomUUID } from "node:crypto"
import type { Computer } from "../computer.ts"
import { checkProvision } from "./provisions.ts"

/** What a block can be made into, and what is said once it is done. */
const DONE: Readonly<Record<string, string>> = {
  calendar: "已加入日程",
  task: "已建任务",
  fact: "已确认为案件事实",
  evidence: "已加入证据清单",
  artifact: "已存为文书"
}

export const BLOCK_ACTIONS = [...Object.keys(DONE), "verify-citation"]

const Mark = Schema.Struct({
  id: Schema.String,
  label: Schema.String,
  at: Schema.String,
  extra: Schema.optionalKey(Schema.Record(Schema.String, Schema.Unknown))
})
const Marks = Schema.Record(Schema.String, Mark)

/** The body of a message's block, of which only the number is known. */
const blockBody = (text: string, ordinal: number): string | undefined =>
  [...text.matchAll(/^\s*```veskora:.*\n([^]*?)\n\s*```\s*$/gim)][ordinal]?.[1]

const itemOf = (body: string, index: number | undefined): Readonly<Record<string, unknown>> | undefined => {
  const { items } = JSON.parse(body) as { readonly items?: ReadonlyArray<Record<string, unknown>> }
  return items?.[index ?? 0]
}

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
  act({ action, blockOrdinal, itemIndex, messageId, threadId }: VeskoraBlockActionInput) {
    const thread = this.#computer.orchestration.threads.get(threadId)
    const text = thread?.messages.find(({ id }) => id === messageId)?.text ?? ""
    const body = blockBody(text, blockOrdinal)
    const item = body && itemOf(body, itemIndex)
    if (!item) return { ok: false, code: "not_found" }
    if (!BLOCK_ACTIONS.includes(action)) return { ok: false, code: "unsupported" }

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
    const outcome =
      action === "verify-citation"
        ? checkProvision(String(item["law"] ?? ""), String(item["article"] ?? ""), String(item["text"] ?? ""))
        : { label: DONE[action]! }
    const mark = { id: randomUUID(), at: new Date().toISOString(), ...outcome }
    this.#computer.documents.write(`block-marks/${threadId}`, Marks, { ...known, [key]: mark })
    return { ok: true, mark }
  }
}
