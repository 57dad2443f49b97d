import { safeErrorLogAttributes } from "./safeErrorLogAttributes.ts"

/** Logs a failure that nobody is told of. The log gets only what is safe to say: an error may quote a case. */
export const logFailure = (what: string, error: unknown): void =>
  console.warn(what, safeErrorLogAttributes(error))
