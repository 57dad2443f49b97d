import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { areComputersOpenAtom } from "../connection/computers/computersAccess"
import { keptValues } from "./keptValues"

/** With a computer goes what was chosen on its cards. */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    // The computer belongs to another account, whose things are not here. The present user may have some of the same
    // computer, which stay.
    if (!appAtomRegistry.get(areComputersOpenAtom)) return
    keptValues.forget(environmentId)
    await keptValues.flush()
  })
