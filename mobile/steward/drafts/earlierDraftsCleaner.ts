import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { forgetEarlierDrafts } from "./earlierDrafts"

export default (environmentId: EnvironmentId) => Effect.tryPromise(() => forgetEarlierDrafts(environmentId))
