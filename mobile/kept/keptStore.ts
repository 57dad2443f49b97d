import { makeListeners } from "@quarnix/shared/listeners"
import { loadOnce } from "@quarnix/shared/loadOnce"
import { logFailure } from "@quarnix/shared/logFailure"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { savingSoon } from "../persistence/savingSoon"
import type { Files } from "../platform/storage/files/files"
import { folderOfId } from "../platform/storage/files/folderOfId"

/** Beyond this, the value that was unchanged for longest is forgotten. Lasting values are never forgotten for this. */
const MOST_KEPT = 200

const Stored = Schema.fromJsonString(Schema.Array(Schema.Tuple([Schema.String, Schema.Unknown])))

/** Tells whether a stored value is one that this version of the app understands. */
export type IsValue<Value> = (value: unknown) => value is Value

/** Builds the name of a value, such as `keptName(environmentId, "card", id)`. `forget(environmentId)` then forgets it too. */
export const keptName = (...parts: ReadonlyArray<string>): string => parts.join("\0")

interface KeptStoreOptions {
  readonly files: Files
  /** The account that is signed in, or null. The app restarts before another one takes its place. */
  readonly accountId: () => string | null
  /** Values that the user could not choose again. They stay until `forget` is called for them. */
  readonly isLasting: (name: string) => boolean
  /**
   * Called when what was chosen or typed cannot be written to the disk, and not again until it is there: it is tried again
   * meanwhile. Not called for lasting values, which were sent.
   */
  readonly onUnsaved: (error: unknown) => void
}

/**
 * Keeps what was chosen or typed and not sent yet, in memory and a moment later on the disk. Each account has a file of
 * its own: others on the same phone never see what is in it, and its owner finds it again. Values are what JSON can hold.
 */
export const createKeptStore = ({ accountId, files, isLasting, onUnsaved }: KeptStoreOptions) => {
  const { subscribe, tell } = makeListeners()
  /** All kept values by their names, oldest first. */
  let kept: ReadonlyMap<string, unknown> = new Map()
  /** The values as they are on the disk. */
  let saved = kept
  let owner: string | null = null
  let isReady = false
  /** Values that were checked already. They are read again with each letter typed, and never change. */
  const understood = new WeakSet()

  const fileOf = (account: string) => `${folderOfId("document/kept", account)}/kept.json` as const

  const read = async () => {
    const account = accountId()
    if (account === null) throw new Error("Nobody is signed in.")
    const text = await files.readText(fileOf(account))
    // A damaged file counts as empty, and lasting values are lost with it.
    const stored = Option.getOrElse(Schema.decodeUnknownOption(Stored)(text), () => [])
    owner = account
    saved = new Map(stored)
    kept = new Map([...saved, ...kept])
  }

  /** Rejects when the disk cannot be read. The next call tries again. */
  const ensureRead = loadOnce(() =>
    read().finally(() => {
      isReady = true
      tell()
    })
  )

  const saving = savingSoon(
    async () => {
      // Without an account, as in the gallery, values stay in memory and go with the app.
      if (owner === null && accountId() === null) return
      // Nothing is written over what has not been read.
      await ensureRead()
      const next = kept
      await files.write(fileOf(owner!), JSON.stringify([...next]))
      saved = next
    },
    (error) => {
      logFailure("[kept] failed to save what was chosen", error)
      const isMissing = [...kept].some(([name, value]) => !isLasting(name) && saved.get(name) !== value)
      if (isMissing) onUnsaved(error)
      return isMissing
    }
  )

  const isPartOf = (name: string) => (each: string) => each === name || each.startsWith(keptName(name, ""))

  const change = (next: ReadonlyMap<string, unknown>) => {
    kept = next
    tell()
    saving.soon()
  }

  return {
    subscribe,
    ensureRead,
    /** True once the file was read, and also once that has failed: the app does not wait for a broken disk. */
    isReady: () => isReady,
    flush: saving.flush,

    /** The value of this name. Undefined where nothing is kept, or nothing that this version understands. */
    get: <Value>(name: string, isValue: IsValue<Value>): Value | undefined => {
      const value = kept.get(name)
      if (typeof value !== "object" || value === null) return isValue(value) ? value : undefined
      if (!understood.has(value) && !isValue(value)) return undefined
      understood.add(value)
      return value as Value
    },

    keep: (name: string, value: unknown): void => {
      const others = [...kept].filter(([each]) => each !== name)
      const passing = others.flatMap(([each]) => (isLasting(each) ? [] : [each]))
      const tooMany = new Set(passing.slice(0, Math.max(0, passing.length + 1 - MOST_KEPT)))
      change(new Map([...others.filter(([each]) => !tooMany.has(each)), [name, value]]))
    },

    /** Whether something under this name was chosen or typed and not sent yet. Lasting values don't count: they were sent. */
    isBegun: (name: string): boolean => {
      const isPart = isPartOf(name)
      return [...kept.keys()].some((each) => isPart(each) && !isLasting(each))
    },

    /** Forgets the value of this name and of all its parts (see `keptName`). */
    forget: (name: string): void => {
      const isPart = isPartOf(name)
      const others = [...kept].filter(([each]) => !isPart(each))
      if (others.length < kept.size) change(new Map(others))
    }
  }
}
