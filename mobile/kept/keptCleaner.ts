import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { areComputersOpenAtom } from "../connection/computers/computersAccess"
import { keptValues } from "./keptValues"

/** When a computer is removed, the choices on its cards and in its forms are forgotten too. */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    // The computer belongs to another account, whose choices are in that account's own file. The present user may have
    // choices for the same computer, and keeps them.
    if (!appAtomRegistry.get(areComputersOpenAtom)) return
    keptValues.forget(environmentId)
    await keptValues.flush()
  })
