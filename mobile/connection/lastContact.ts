import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { loadCachedRecord } from "../persistence/database/cachedRecord"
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
