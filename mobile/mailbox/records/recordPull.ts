import {
  MAX_SYNC_RECORDS_PER_PAGE,
  MobileSyncPage,
  MobileSyncRecord
} from "@quarnix/contracts/account/mailbox"
import { makeTurns } from "@quarnix/shared/turns"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import type { AppliedRecord } from "./applyRecords"

const MOST_PAGES = 20

/** A slow network may not bring a whole page in time, so the next one is so many times smaller. A case with many papers is large. */
const FEWER = 10

/** Records are stored in groups of this size: the disk takes hardly longer for a group than for one record. */
export const RECORDS_AT_A_TIME = 50

export interface RecordPullOptions {
  /** The id of the account that is signed in, or null. */
  readonly accountId: () => string | null
  /** Fetches the first `most` records after a cursor. Null if the service does not answer in time. */
  readonly fetchPage: (cursor: number, most: number) => Promise<typeof MobileSyncPage.Type | null>
  /** Stores the records, and says what became of each. */
  readonly apply: (records: ReadonlyArray<MobileSyncRecord>) => Promise<ReadonlyArray<AppliedRecord>>
  readonly onSealed: (record: MobileSyncRecord) => void
  readonly loadCursor: () => Promise<string | null>
  readonly saveCursor: (text: string) => Promise<void>
}

const Cursor = Schema.fromJsonString(
  Schema.Struct({ accountId: Schema.String, cursor: Schema.Int.check(Schema.isGreaterThanOrEqualTo(0)) })
)

const decodeRecord = Schema.decodeUnknownOption(MobileSyncRecord)

/** Fetches records from where the last pull ended. After a change of account, it begins with the first record. */
export const createRecordPull = (options: RecordPullOptions) => {
  const { accountId, apply, fetchPage, onSealed } = options
  let pulling: Promise<number> | undefined
  /** Counts the resets. A pull that began before one must not save its place. */
  let resets = 0

  const inTurn = makeTurns()
  /** Writes run one after another, so the last cursor stays. If one fails, some records are only fetched again. */
  const saveCursor = (text: string) => inTurn(() => options.saveCursor(text)).catch(() => undefined)

  const cursorOf = async (account: string): Promise<number> => {
    const text = await options.loadCursor().catch(() => null)
    const stored = Schema.decodeUnknownOption(Cursor)(text)
    return Option.isSome(stored) && stored.value.accountId === account ? stored.value.cursor : 0
  }

  const pull = async (): Promise<number> => {
    const account = accountId()
    if (account === null) return 0
    const begun = resets
    const goesOn = () => accountId() === account && resets === begun
    let cursor = await cursorOf(account)
    let applied = 0
    let most = MAX_SYNC_RECORDS_PER_PAGE
    for (let count = 0; count < MOST_PAGES && goesOn(); count++) {
      const page = await fetchPage(cursor, most)
      if (page === null) {
        most = Math.floor(most / FEWER)
        if (most === 0) break
        continue
      }
      const records = page.records.flatMap((item) => Option.toArray(decodeRecord(item)))
      for (let first = 0; first < records.length; first += RECORDS_AT_A_TIME) {
        if (!goesOn()) return applied
        const some = records.slice(first, first + RECORDS_AT_A_TIME)
        for (const [index, outcome] of (await apply(some)).entries()) {
          if (outcome === "applied") applied += 1
          if (outcome === "sealed") onSealed(some[index]!)
        }
      }
      if (!goesOn()) break
      if (page.cursor > cursor) {
        cursor = page.cursor
        await saveCursor(JSON.stringify({ accountId: account, cursor }))
      }
      if (records.length < most) break
    }
    return applied
  }

  return {
    /** Fetches new records, and resolves to how many could be applied. A call during a pull waits for the same pull. */
    pull: (): Promise<number> => {
      pulling ??= pull().finally(() => (pulling = undefined))
      return pulling
    },

    /** Makes the next pull begin with the first record, because a new key may open records that were skipped. */
    reset: async (): Promise<void> => {
      resets += 1
      await saveCursor("null")
      await pulling?.catch(() => 0)
    }
  }
}
