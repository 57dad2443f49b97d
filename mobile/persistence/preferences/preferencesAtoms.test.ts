import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { expect, it } from "vitest"
import { MobilePreferencesSaveError, MobilePreferencesStore } from "./MobilePreferencesStore"
import type { MobilePreferences, MobilePreferencesPatch } from "./preferences"
import { createMobilePreferencesState } from "./preferencesAtoms"

/** Saves that end, well or badly, when the test says so. */
const setup = async (stored: MobilePreferences, { opened = Promise.resolve() } = {}) => {
  let saved = stored
  const saves: Array<(succeeds: boolean) => Promise<unknown>> = []
  const service = MobilePreferencesStore.of({
    load: Effect.succeed(stored),
    update: () => Effect.die("unused"),
    savePatch: (patch: MobilePreferencesPatch) =>
      Effect.callback((resume) => {
        saves.push((succeeds) => {
          if (succeeds) saved = { ...saved, ...patch } as MobilePreferences
          resume(
            succeeds ? Effect.succeed(saved) : Effect.fail(new MobilePreferencesSaveError({ cause: "full" }))
          )
          return settled()
        })
      })
  })
  const store = Layer.effect(
    MobilePreferencesStore,
    Effect.as(
      Effect.promise(() => opened),
      service
    )
  )
  const cells = AtomRegistry.make()
  const { preferencesAtom, updatePreferencesAtom } = createMobilePreferencesState(Atom.runtime(store))
  cells.mount(preferencesAtom)
  await settled()
  return {
    saves,
    write: async (patch: MobilePreferencesPatch) => {
      cells.set(updatePreferencesAtom, patch)
      await settled()
    },
    shown: () => AsyncResult.getOrThrow(cells.get(preferencesAtom))
  }
}

it("a change shows at once, and falls back to what was last saved when it fails", async () => {
  const { saves, shown, write } = await setup({ baseFontSize: 16 })
  await write({ baseFontSize: 18 })
  await write({ baseFontSize: 20 })
  expect(shown()).toEqual({ baseFontSize: 20 })
  await saves[0]!(true)
  expect(shown()).toEqual({ baseFontSize: 20 })
  await saves[1]!(false)
  expect(shown()).toEqual({ baseFontSize: 18 })
})

it("a removed field does not come back from what was loaded at the start", async () => {
  const { saves, shown, write } = await setup({ baseFontSize: 16, themeMode: "dark" })
  await write({ themeMode: undefined })
  expect(shown()).toEqual({ baseFontSize: 16 })
  await saves[0]!(true)
  expect(shown()).toEqual({ baseFontSize: 16 })
})

it("nothing is lost of what is written before the storage is open", async () => {
  const opened = Promise.withResolvers<void>()
  const { saves, shown, write } = await setup({ baseFontSize: 16 }, { opened: opened.promise })
  await write({ baseFontSize: 18 })
  await write({ themeMode: "dark" })
  opened.resolve()
  await settled()
  for (const save of saves) await save(true)
  expect(shown()).toEqual({ baseFontSize: 18, themeMode: "dark" })
})
