import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { expect, it } from "vitest"
import type { ConnectionCatalogEntry } from "../connection/registrations.ts"
import { type CatalogStatus, EnvironmentRegistry } from "../connection/registry.ts"
import { createEnvironmentCatalogAtoms } from "./environmentCatalogAtoms.ts"

it("a computer that is paired while the others cannot be read is there, and nobody takes the others for removed", async () => {
  const home = EnvironmentId.make("home")
  const catalogStatus = Effect.runSync(SubscriptionRef.make<CatalogStatus>("unreadable"))
  const entries = Effect.runSync(SubscriptionRef.make(new Map([[home, {} as ConnectionCatalogEntry]])))
  const registry = { catalogStatus, entries } as unknown as EnvironmentRegistry["Service"]
  const runtime = Atom.runtime(Layer.succeed(EnvironmentRegistry, registry))
  const { catalogValueAtom } = createEnvironmentCatalogAtoms(runtime)
  const cells = AtomRegistry.make()
  cells.mount(catalogValueAtom)
  const shown = () => {
    const { entries: known, isReady } = cells.get(catalogValueAtom)
    return [[...known.keys()], isReady]
  }
  await expect.poll(shown).toEqual([[home], false])
  Effect.runSync(SubscriptionRef.set(catalogStatus, "ready"))
  await expect.poll(shown).toEqual([[home], true])
})
