import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { forgetLocalCopies } from "../markdown/media/localCopy"
import { clearCaseFileCache } from "./cache/caseFileCache"

/** Deletes the files of a removed computer from the phone. */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    await clearCaseFileCache(environmentId)
    await forgetLocalCopies(environmentId)
  })
