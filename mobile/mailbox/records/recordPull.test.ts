import { MAX_SYNC_RECORDS_PER_PAGE, type MobileSyncRecord } from "@quarnix/contracts/account/mailbox"
import { expect, it } from "vitest"
import type { AppliedRecord } from "./applyRecords"
import { createRecordPull, RECORDS_AT_A_TIME } from "./recordPull"

const record = (seq: number): MobileSyncRecord => ({
  seq,
  collection: "workbench",
  id: `did:${seq}`,
  alg: "alg",
  ciphertext: "",
  updatedAt: "2026-03-02T08:00:00Z"
})

const phone = (count: number) => {
  const state = {
    account: "chen" as string | null,
    isReachable: true,
    /** How many records the network brings in time. */
    mostInTime: MAX_SYNC_RECORDS_PER_PAGE,
    apply: (_: MobileSyncRecord): AppliedRecord => "applied",
    writing: async (_: string) => {}
  }
  const since: Array<number> = []
  const sealed: Array<string> = []
  let cursor: string | null = null
  const pull = createRecordPull({
    accountId: () => state.account,
    fetchPage: async (from, most) => {
      since.push(from)
      if (!state.isReachable) return null
      const left = Array.from({ length: count - from }, (_, index) => record(from + index + 1))
      const records = left.slice(0, most)
      if (records.length > state.mostInTime) return null
      return { records, cursor: records.at(-1)?.seq ?? from }
    },
    apply: async (some) => some.map((each) => state.apply(each)),
    onSealed: ({ id }) => sealed.push(id),
    loadCursor: async () => cursor,
    saveCursor: async (text) => {
      await state.writing(text)
      cursor = text
    }
  })
  return { state, since, sealed, pull }
}

it("reads on where the last pull ended, for each account by itself", async () => {
  const more = MAX_SYNC_RECORDS_PER_PAGE + 3
  const { pull, sealed, since, state } = phone(more)
  state.apply = ({ seq }) => (seq === 2 ? "sealed" : "applied")
  expect(await Promise.all([pull.pull(), pull.pull()])).toEqual([more - 1, more - 1])
  expect(sealed).toEqual(["did:2"])
  state.isReachable = false
  expect(await pull.pull()).toBe(0)
  state.isReachable = true
  state.account = "li"
  await pull.pull()
  expect(since).toEqual([0, MAX_SYNC_RECORDS_PER_PAGE, more, more, more, 0, MAX_SYNC_RECORDS_PER_PAGE])
})

it.each([
  ["small", MAX_SYNC_RECORDS_PER_PAGE + 5, 50],
  ["large", 30, 3]
])(
  "a slow network brings all records, too, in smaller parts, when they are %s",
  async (_, count, mostInTime) => {
    const { pull, state } = phone(count)
    state.mostInTime = mostInTime
    expect(await pull.pull()).toBe(count)
  }
)

it.each<[string, (phone_: ReturnType<typeof phone>) => unknown]>([
  ["another key", ({ pull }) => pull.reset()],
  ["another account", ({ state }) => (state.account = "li")]
])("%s in the middle of a pull leaves no place behind that skips records", async (_, happens) => {
  const it_ = phone(RECORDS_AT_A_TIME + 5)
  it_.state.apply = ({ seq }) => {
    if (seq === 3) void happens(it_)
    return "applied"
  }
  expect(await it_.pull.pull()).toBe(RECORDS_AT_A_TIME)
  it_.state.account = "chen"
  it_.state.apply = () => "applied"
  expect(await it_.pull.pull()).toBe(RECORDS_AT_A_TIME + 5)
})

it("another key counts also where the disk is still writing how far the pull had come", async () => {
  const { pull, since, state } = phone(5)
  let resetting: Promise<void> | undefined
  state.writing = async (text) => {
    if (text === "null") return
    resetting = pull.reset()
    await new Promise((resolve) => setTimeout(resolve))
  }
  await pull.pull()
  await resetting
  state.writing = async () => {}
  await pull.pull()
  expect(since).toEqual([0, 0])
})
