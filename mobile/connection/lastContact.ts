import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { loadCachedRecord } from "../persistence/database/cachedRecord"
import { environmentCatalog } from "./environmentCatalog"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"
import { Contact, contactPlace, contactsAtom } from "./runtime/contacts"

export const lastContactAtom = Atom.family((environmentId: EnvironmentId) => {
  const storedAtom = connectionAtomRuntime.atom(loadCachedRecord(Contact, contactPlace(environmentId)))
  return Atom.make((get): string | null => {
    const stored = Option.flatten(AsyncResult.value(get(storedAtom)))
    return get(contactsAtom).get(environmentId) ?? Option.getOrNull(stored)?.at ?? null
  }).pipe(Atom.withLabel(`last-contact:${environmentId}`))
})

/** When a computer was last there, in ISO 8601, also before this run of the app. Null when it never was. */
export const useLastContact = (environmentId: EnvironmentId): string | null =>
  useAtomValue(lastContactAtom(environmentId))

/** Since when something may be missing of what the computers say together: one of them was last there then. */
export const oldestContactAtom = Atom.make((get) =>
  [...get(environmentCatalog.catalogValueAtom).entries.keys()]
    .flatMap((environmentId) => get(lastContactAtom(environmentId)) ?? [])
    .reduce<string | null>((oldest, at) => (oldest !== null && oldest < at ? oldest : at), null)
).pipe(Atom.withLabel("mobile:oldest-contact"))
