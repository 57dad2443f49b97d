import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import * as Cause from "effect/Cause"
import * as Exit from "effect/Exit"
import * as AsyncResult from "effect/reactivity/AsyncResult"

export interface ReportOptions {
  readonly label?: string | undefined
  /** Off for callers that show typed failures themselves. */
  readonly reportFailure?: boolean | undefined
  readonly reportDefect?: boolean | undefined
}

export interface LogSink {
  readonly warn: (message: string, cause: Cause.Cause<unknown>) => void
  readonly error: (message: string, cause: Cause.Cause<unknown>) => void
}

/** A failure can quote a request with its token or a case's text: only what is safe of it is printed. */
const safeReasons = (cause: Cause.Cause<unknown>) =>
  cause.reasons.map((reason) => {
    switch (reason._tag) {
      case "Fail":
        return safeErrorLogAttributes(reason.error)
      case "Die":
        return safeErrorLogAttributes(reason.defect)
      case "Interrupt":
        return { errorType: "interruption" }
    }
  })

export const platformLog: LogSink = {
  warn: (message, cause) => console.warn(message, safeReasons(cause)),
  error: (message, cause) => console.error(message, safeReasons(cause))
}

/** At most one line a result: nothing for a success, and nothing for what was merely interrupted. */
export const reportAtomCommandResult = (
  result: AsyncResult.AsyncResult<unknown, unknown>,
  options: ReportOptions = {},
  log: LogSink = platformLog
): void => {
  if (!AsyncResult.isFailure(result) || isAtomCommandInterrupted(result)) return
  const label = options.label ?? "atom command"
  if (Cause.hasDies(result.cause)) {
    if (options.reportDefect !== false) log.error(`[atom-command] ${label} defected`, result.cause)
  } else if (options.reportFailure !== false) {
    log.warn(`[atom-command] ${label} failed`, result.cause)
  }
}

const defect = (thrown: unknown) => AsyncResult.failure<never, never>(Cause.die(thrown))

export const settleAsyncResult = async <A, E>(
  run: () => Promise<Exit.Exit<A, E>>
): Promise<AsyncResult.AsyncResult<A, E>> => {
  try {
    return AsyncResult.fromExit(await run())
  } catch (thrown) {
    return defect(thrown)
  }
}

/** Turns a promise into a result. If the promise rejects, the result is a defect. */
export const settlePromise = <A>(run: () => Promise<A>): Promise<AsyncResult.AsyncResult<A>> =>
  settleAsyncResult(async () => Exit.succeed(await run()))

/** A run that throws or rejects in place of answering with a result ends as a defect like any other. */
export const settleAtomCommandResult = <A, E>(run: () => Promise<AsyncResult.AsyncResult<A, E>>) =>
  settleAsyncResult(async () => AsyncResult.toExit(await run()) as Exit.Exit<A, E>)

/** Changes the value of a success. A failure keeps only its cause: its previous success would have the old type. */
export const mapAtomCommandResult = <A, E, B>(
  result: AsyncResult.AsyncResult<A, E>,
  change: (value: A) => B
): AsyncResult.AsyncResult<B, E> =>
  AsyncResult.isFailure(result) ? AsyncResult.failure(result.cause) : AsyncResult.map(result, change)

/** Whether a run was only cancelled. The user is not told of that. */
export const isAtomCommandInterrupted = (result: AsyncResult.AsyncResult<unknown, unknown>): boolean =>
  AsyncResult.isFailure(result) && Cause.hasInterruptsOnly(result.cause)

/** The one error to show or to throw on. */
export const squashAtomCommandFailure = (result: AsyncResult.Failure<unknown, unknown>): unknown =>
  Cause.squash(result.cause)
