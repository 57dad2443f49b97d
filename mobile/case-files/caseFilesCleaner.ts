import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { clearCaseFileCache } from "./cache/caseFileCache"

/** Files of clients do not outlast the pairing that let them come here. */
export default (environmentId: EnvironmentId) => Effect.tryPromise(() => clearCaseFileCache(environmentId))
