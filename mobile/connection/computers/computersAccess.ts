import { useAtomRefresh } from "@effect/atom-react/Hooks"
import { createRuntimeCommand } from "@quarnix/client-runtime/state/commands"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { accountUserIdAtom } from "../../account/accountSession"
import { runtimeContextLayer } from "../../persistence/runtime"
import { environmentOwnedDataCleanupLayer } from "../runtime/ownedDataCleanup"
import { ownsComputers, takeOverPhone } from "./computersOwner"

/**
 * - checking: it is not known yet who is signed in, or whose the computers are
 * - open: they belong to whoever is signed in
 * - closed: they belong to another account, or nobody is signed in
 * - unreadable: nobody can say
 */
type ComputersAccess = "checking" | "open" | "closed" | "unreadable"

const storageRuntime = Atom.runtime(Layer.merge(runtimeContextLayer, environmentOwnedDataCleanupLayer))

const ownsComputersAtom = storageRuntime
  .atom((get) => {
    const userId = get(accountUserIdAtom)
    return userId === undefined ? Effect.never : ownsComputers(userId)
  })
  .pipe(Atom.keepAlive, Atom.withLabel("mobile:owns-computers"))

export const computersAccessAtom = Atom.make((get): ComputersAccess => {
  const result = get(ownsComputersAtom)
  // While the owner is looked up again, the answer that is there is about the previous user.
  if (AsyncResult.isInitial(result) || result.waiting) return "checking"
  if (AsyncResult.isFailure(result)) return "unreadable"
  return result.value ? "open" : "closed"
}).pipe(Atom.keepAlive, Atom.withLabel("mobile:computers-access"))

/** No computer is talked to unless this is true. */
export const areComputersOpenAtom = Atom.make((get) => get(computersAccessAtom) === "open").pipe(
  Atom.withLabel("mobile:are-computers-open")
)

/** Gives a function that asks once more whose the computers are, after that could not be read. */
export const useCheckAccessAgain = () => useAtomRefresh(ownsComputersAtom)

/** Removes the computers of another account, and opens the phone to the given one. */
export const openPhoneTo = createRuntimeCommand(storageRuntime, {
  label: "mobile:open-phone-to",
  execute: (userId: string) => Effect.andThen(takeOverPhone(userId), Atom.refresh(ownsComputersAtom))
})
