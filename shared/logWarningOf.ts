import * as Effect from "effect/Effect"
import { safeErrorLogAttributes } from "./safeErrorLogAttributes.ts"

/**
 * For failures that nobody is told of: the log says where, and what is safe to say of the failure.
 *
 *     const warn = logWarningOf({ environmentId })
 *     store.clear.pipe(Effect.catch(warn("Could not clear the cache.")))
 */
export const logWarningOf =
  (where: Readonly<Record<string, unknown>> = {}) =>
  (message: string) =>
  (error: unknown): Effect.Effect<void> =>
    Effect.logWarning(message).pipe(Effect.annotateLogs({ ...where, ...safeErrorLogAttributes(error) }))
