import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Effect from "effect/Effect"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { MobilePreferencesStore } from "./MobilePreferencesStore"
import type { MobilePreferences, MobilePreferencesPatch } from "./preferences"

/** Fields of writes that are not yet confirmed, and the number of the write that set each. */
interface Pending {
  readonly values: MobilePreferencesPatch
  readonly versions: Readonly<Record<string, number>>
}

const NOTHING_PENDING: Pending = { values: {}, versions: {} }

const withWrite = (pending: Pending, patch: MobilePreferencesPatch, version: number): Pending => ({
  values: { ...pending.values, ...patch },
  versions: {
    ...pending.versions,
    ...Object.fromEntries(Object.keys(patch).map((field) => [field, version]))
  }
})

/** A field that a later write has set meanwhile stays pending. */
const withoutWrite = (pending: Pending, version: number): Pending => {
  const remains = ([field]: readonly [string, unknown]) => pending.versions[field] !== version
  return {
    values: Object.fromEntries(Object.entries(pending.values).filter(remains)),
    versions: Object.fromEntries(Object.entries(pending.versions).filter(remains))
  }
}

/** The preferences as screens see them: a change shows at once, is saved after that, and taken back if that fails. */
export const createMobilePreferencesState = <R, ER>(
  runtime: Atom.AtomRuntime<R | MobilePreferencesStore, ER>
) => {
  const store = runtime.atom(MobilePreferencesStore).pipe(Atom.keepAlive)
  const stored = runtime
    .atom(
      Effect.flatMap(MobilePreferencesStore, ({ load }) => load).pipe(
        Effect.catch((error) =>
          Effect.as(logWarningOf()("Could not load mobile preferences.")(error), {} as MobilePreferences)
        )
      )
    )
    .pipe(Atom.keepAlive, Atom.withLabel("mobile:preferences:stored"))
  const pending = Atom.make(NOTHING_PENDING).pipe(
    Atom.keepAlive,
    Atom.withLabel("mobile:preferences:optimistic-patch")
  )
  // The whole record as it was saved last. It takes the place of what was loaded at the start.
  const confirmed = Atom.make<MobilePreferences | null>(null).pipe(
    Atom.keepAlive,
    Atom.withLabel("mobile:preferences:confirmed")
  )

  const preferencesAtom = Atom.make((get) =>
    AsyncResult.map(get(stored), (loaded): MobilePreferences => {
      const shown = { ...(get(confirmed) ?? loaded), ...get(pending).values }
      return Object.fromEntries(Object.entries(shown).filter(([, value]) => value !== undefined))
    })
  ).pipe(Atom.keepAlive, Atom.withLabel("mobile:preferences"))

  let writes = 0
  // `runtime.fn` would drop what is written before the runtime is up.
  const updatePreferencesAtom = Atom.fn(
    (patch: MobilePreferencesPatch, { registry }) => {
      // This goes through the registry, because the context of a write ends when the next one begins.
      const version = ++writes
      registry.update(pending, (current) => withWrite(current, patch, version))
      return Effect.gen(function* () {
        const { savePatch } = yield* AtomRegistry.getResult(registry, store)
        registry.set(confirmed, yield* savePatch(patch))
      }).pipe(
        Effect.ensuring(
          Effect.sync(() => registry.update(pending, (current) => withoutWrite(current, version)))
        )
      )
    },
    { concurrent: true }
  ).pipe(Atom.keepAlive, Atom.withLabel("mobile:preferences:update"))

  return { preferencesAtom, updatePreferencesAtom }
}
