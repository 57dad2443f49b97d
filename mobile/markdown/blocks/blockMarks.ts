import { record } from "./fields"

/** The block, or the item in a block, that an action applies to. */
export interface BlockActionTarget {
  readonly messageId: string
  readonly blockOrdinal: number
  readonly action: string
  /** Index of the item in the block. Absent if the action applies to the whole block. */
  readonly itemIndex?: number
}

/** A computer's record of an action that was carried out. */
export interface BlockMark {
  readonly id: string
  readonly label: string
  /** Date and time of the action, as text. Empty if the computer did not send it. */
  readonly at: string
  readonly extra?: unknown
}

export const normalizeBlockMark = (value: unknown): BlockMark | null => {
  const mark = record(value)
  if (typeof mark?.id !== "string" || typeof mark.label !== "string" || mark.label.trim() === "") return null
  return {
    id: mark.id,
    label: mark.label.trim(),
    at: typeof mark.at === "string" ? mark.at : "",
    ...(Object.hasOwn(mark, "extra") && { extra: mark.extra })
  }
}

export const blockMarkLocalKey = ({
  action,
  blockOrdinal,
  itemIndex,
  messageId
}: BlockActionTarget): string => [messageId, `m${blockOrdinal}`, action, itemIndex ?? ""].join("\0")

/** "veskora.block-actions.case.<message id>.m12.calendar.4" is item 4 of block 12. The id may contain dots. */
const SERVER_KEY = /^veskora\.block-actions\.[^.]*\.(.+)\.m(\d+)\.([^.]*[^.\d][^.]*)(?:\.(\d+))?$/s

const parseServerMarkKey = (key: string): BlockActionTarget | null => {
  const [, messageId, block, action, item] = SERVER_KEY.exec(key) ?? []
  if (messageId === undefined || action === undefined) return null
  return {
    messageId,
    blockOrdinal: Number(block),
    action,
    ...(item !== undefined && { itemIndex: Number(item) })
  }
}

/** Reads a computer's marks, by the keys that `blockMarkLocalKey` makes. Marks that cannot be read are left out. */
export const parseBlockMarks = (reply: unknown): ReadonlyMap<string, BlockMark> => {
  const marks = new Map<string, BlockMark>()
  for (const [key, value] of Object.entries(record(record(reply)?.marks) ?? {})) {
    const target = parseServerMarkKey(key)
    const mark = normalizeBlockMark(value)
    if (target !== null && mark !== null) marks.set(blockMarkLocalKey(target), mark)
  }
  return marks
}
