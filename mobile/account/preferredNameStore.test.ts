import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { afterEach, beforeEach, expect, it, vi } from "vitest"
import { mobilePreferencesAtom } from "../persistence/preferences/preferencesState"
import { setAccountSession } from "./accountSession"
import { clearPreferredNameCache, namePreferences, refreshPreferredName } from "./preferredNameStore"

/** Requests that wait until the test answers them. */
let requests: Array<(name: string) => void>
const shown = () =>
  namePreferences.of(AsyncResult.getOrThrow(appAtomRegistry.get(mobilePreferencesAtom)))
    .preferredNamesByUserId ?? {}

const signedIn = (id: string) =>
  setAccountSession({
    phase: "signedIn",
    token: `token of ${id}`,
    tokenKind: "device",
    expiresAt: null,
    user: { id, phone: "13800138000" }
  })

const refreshed = async (name: string) => {
  const refresh = refreshPreferredName()
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  return { refresh, answer: () => requests.pop()!(name) }
}

beforeEach(async () => {
  requests = []
  vi.stubGlobal(
    "fetch",
    () =>
      new Promise((resolve) =>
        requests.push((content) =>
          resolve(
            Response.json({
              entries: [{ id: "1", category: "preferred_name", content, createdAt: "2025" }]
            })
          )
        )
      )
  )
  for (const user of ["shen", "lu"]) await clearPreferredNameCache(user)
})
afterEach(() => void vi.useRealTimers())

it("asks once a minute, and again at once for a user who was forgotten", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: 1_000_000 })
  await signedIn("shen")
  const first = await refreshed("沈律师")
  await refreshPreferredName()
  first.answer()
  await first.refresh
  expect(shown()).toEqual({ shen: "沈律师" })

  vi.setSystemTime(1_059_999)
  await refreshPreferredName()
  vi.setSystemTime(1_060_000)
  const second = await refreshed("老沈")
  second.answer()
  await second.refresh
  expect(shown()).toEqual({ shen: "老沈" })

  await clearPreferredNameCache("shen")
  expect(shown()).toEqual({})
  const third = await refreshed("沈")
  third.answer()
  await third.refresh
  expect(shown()).toEqual({ shen: "沈" })
})

it("an answer that comes when someone else is signed in names nobody", async () => {
  await signedIn("shen")
  const late = await refreshed("沈律师")
  await signedIn("lu")
  late.answer()
  await late.refresh
  expect(shown()).toEqual({})
})

it("one user's name goes and another's comes in the same moment", async () => {
  await signedIn("shen")
  const first = await refreshed("沈律师")
  first.answer()
  await first.refresh
  await signedIn("lu")
  const next = await refreshed("陆律师")
  next.answer()
  await Promise.all([clearPreferredNameCache("shen"), next.refresh])
  expect(shown()).toEqual({ lu: "陆律师" })
})
