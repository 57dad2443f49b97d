import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { forgetLocalCopies } from "../markdown/media/localCopy"
import { clearCaseFileCache } from "./cache/caseFileCache"

/** A removed computer takes the files of its clients with it. */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    await clearCaseFileCache(environmentId)
    await forgetLocalCopies(environmentId)
  })
