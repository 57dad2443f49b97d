import { preparedConnectionFixture } from "@quarnix/client-runtime/connection/preparedConnection.testing"
import { connectionByHand } from "@quarnix/client-runtime/connection/supervisor.testing"
import { EnvironmentCacheStore } from "@quarnix/client-runtime/platform/persistence"
import { fakeSession } from "@quarnix/client-runtime/rpc/session.testing"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { AssetProjectFaviconNotFoundError } from "@quarnix/contracts/workspace/assets"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as ManagedRuntime from "effect/ManagedRuntime"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { expect, it, vi } from "vitest"
import { layer as databaseLayer, MobileDatabase } from "../../persistence/database/MobileDatabase"

const office = Effect.runSync(connectionByHand)
const database = await ManagedRuntime.make(databaseLayer).runPromise(MobileDatabase)
vi.doMock("../runtime/connectionRuntime", () => ({
  connectionAtomRuntime: Atom.runtime(
    Layer.mergeAll(
      office.registry,
      Layer.succeed(MobileDatabase, database),
      Layer.mock(EnvironmentCacheStore, { loadServerConfig: () => Effect.succeedNone })
    )
  )
}))
const { shrunkIcon } = await import("../../platform/media/shrunkIcon")
const { projectFaviconUrlAtom } = await import("./assetUrlFavicons")

const fetched = vi.spyOn(globalThis, "fetch")

/** A start of the app. `address` is where the computer says the icon lies; null when it is away. */
const iconAfterStart = async (address: string | null, size = 3): Promise<string | null> => {
  fetched.mockClear()
  fetched.mockImplementation(
    async () => new Response(new Uint8Array(size), { headers: { "content-type": "image/png" } })
  )
  const resource = { _tag: "project-favicon", cwd: "/案件/张某" } as const
  const answer =
    address === ""
      ? Effect.fail(new AssetProjectFaviconNotFoundError({ resource }))
      : Effect.succeed({ relativeUrl: address, expiresAt: 0 })
  const isThere = address !== null
  const { prepared } = office.supervisor
  Effect.runSync(
    SubscriptionRef.set(prepared, isThere ? Option.some(preparedConnectionFixture()) : Option.none())
  )
  const client = { [WS_METHODS.assetsCreateUrl]: () => answer } as never
  Effect.runSync(isThere ? office.connected(fakeSession({ client })) : office.lost({ phase: "backoff" }))
  const cells = AtomRegistry.make()
  const cell = projectFaviconUrlAtom({ environmentId: office.environmentId, cwd: "/案件/张某" })
  cells.mount(cell)
  await settled()
  await vi.waitFor(() => expect(cells.get(cell) !== null || address === "" || address === null).toBe(true))
  await settled()
  const icon = cells.get(cell)
  cells.dispose()
  return icon
}

const SMALL = await shrunkIcon("", 96)

it("shows the icon of a case at once, and loads it only when it is another one", async () => {
  const first = "data:image/png;base64,AAAA"
  expect(await iconAfterStart("/assets/a")).toBe(first)
  expect(await iconAfterStart(null)).toBe(first)
  expect(await iconAfterStart("/assets/a")).toBe(first)
  expect(fetched).not.toHaveBeenCalled()
  expect(await iconAfterStart("/assets/b", 6)).toBe("data:image/png;base64,AAAAAAAA")
  // Only a small copy of a large icon is kept. If none can be made, the icon from before is better than nothing.
  expect(await iconAfterStart("/assets/c", 40_000)).toBe(SMALL)
  expect(await iconAfterStart(null)).toBe(SMALL)
  expect(await iconAfterStart("/assets/d", 5_000_000)).toBe(SMALL)
  expect(await iconAfterStart("")).toBeNull()
  expect(await iconAfterStart(null)).toBeNull()
  expect(await iconAfterStart("/assets/d", 5_000_000)).toBe("http://office.test:3773/assets/d")
})
