import { makeTurns } from "@quarnix/shared/turns"
import { checkSecureKey } from "./secureKey"

interface Secrets {
  readonly getItem: (key: string) => Promise<string | null>
  readonly setItem: (key: string, value: string) => Promise<void>
  readonly removeItem: (key: string) => Promise<void>
}

/** The system's store promises no more than 2048 bytes for a value. */
export const PART_BYTES = 2000

/** Begins a value that only says where the parts lie. Values that begin with it themselves are split too. */
const PARTS_MARK = "\u0001parts:"

/** A long value is written beside the one in force, so each key has two places for parts. */
type Side = "a" | "b"

const utf8Length = (codePoint: number) =>
  codePoint < 0x80 ? 1 : codePoint < 0x800 ? 2 : codePoint < 0x10000 ? 3 : 4

/** Parts of at most `PART_BYTES`; a character is never cut in two, for each part is encoded by itself. */
const partsOf = (value: string): ReadonlyArray<string> => {
  const parts: Array<string> = []
  let start = 0
  let bytes = 0
  for (let index = 0; index < value.length;) {
    const codePoint = value.codePointAt(index) ?? 0
    const length = utf8Length(codePoint)
    if (bytes + length > PART_BYTES) {
      parts.push(value.slice(start, index))
      start = index
      bytes = 0
    }
    bytes += length
    index += codePoint > 0xffff ? 2 : 1
  }
  return [...parts, value.slice(start)]
}

const partKey = (key: string, side: Side, index: number) => `${key}..${side}${index}`

const sideInForce = (head: string | null): Side | null =>
  head?.startsWith(PARTS_MARK) ? (head.charAt(PARTS_MARK.length) as Side) : null

/**
 * Lets a store of short values keep long ones. The write of the value under the key itself is the moment at
 * which the new value holds; everything before can be lost and everything after can be left undone.
 */
export const splitSecrets = (store: Secrets): Secrets => {
  const inTurn = makeTurns()

  /** Removes parts from the last to the first, so that a sweep that was cut short is found and finished by the next. */
  const sweep = async (key: string, side: Side) => {
    let count = 0
    while ((await store.getItem(partKey(key, side, count))) !== null) count++
    while (count > 0) await store.removeItem(partKey(key, side, --count))
  }

  const getItem = async (key: string) => {
    const head = await store.getItem(key)
    const side = sideInForce(head)
    if (head === null || side === null) return head
    let value = ""
    const count = Number(head.slice(PARTS_MARK.length + 1))
    for (let index = 0; index < count; index++) {
      const part = await store.getItem(partKey(key, side, index))
      if (part === null) return null
      value += part
    }
    return value
  }

  const setItem = async (key: string, value: string) => {
    const parts = partsOf(value)
    if (parts.length === 1 && !value.startsWith(PARTS_MARK)) {
      await store.setItem(key, value)
      await sweep(key, "a")
      await sweep(key, "b")
      return
    }
    const old = sideInForce(await store.getItem(key))
    const side = old === "a" ? "b" : "a"
    await sweep(key, side)
    for (const [index, part] of parts.entries()) await store.setItem(partKey(key, side, index), part)
    await store.setItem(key, `${PARTS_MARK}${side}${parts.length}`)
    await sweep(key, side === "a" ? "b" : "a")
  }

  const removeItem = async (key: string) => {
    await store.removeItem(key)
    await sweep(key, "a")
    await sweep(key, "b")
  }

  return {
    getItem: (key) => inTurn(() => getItem(checkSecureKey(key))),
    setItem: (key, value) => inTurn(() => setItem(checkSecureKey(key), value)),
    removeItem: (key) => inTurn(() => removeItem(checkSecureKey(key)))
  }
}
