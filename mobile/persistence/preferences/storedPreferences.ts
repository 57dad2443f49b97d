import * as Effect from "effect/Effect"
import { runtime } from "../runtime"
import { MobilePreferencesStore } from "./MobilePreferencesStore"
import type { Chosen, ChosenPatch, PreferenceGroup, Readings } from "./preferences"

// For code outside screens, which keeps its own copy of what it reads. `usePreferences` shows what is written here only
// after its own next write, or a restart.

const use = <A, E>(run: (store: MobilePreferencesStore["Service"]) => Effect.Effect<A, E>) =>
  runtime.runPromise(Effect.flatMap(MobilePreferencesStore, run))

export const loadPreferences = <Fields extends Readings>(group: PreferenceGroup<Fields>) =>
  use(({ load }) => Effect.map(load, group.of))

export const updatePreferences = <Fields extends Readings>(
  group: PreferenceGroup<Fields>,
  change: (current: Chosen<Fields>) => ChosenPatch<Fields>
) =>
  use(({ update }) =>
    Effect.map(
      update((stored) => change(group.of(stored))),
      group.of
    )
  )
