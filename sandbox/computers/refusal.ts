import * as Effect from "effect/Effect"

/** The answer to whatever a computer does not know. */
export const NOT_OFFERED = "这台电脑不支持此操作。"

/** The computer will not do what it is asked. The message is for the person who asked. */
export class Refused extends Error {}

/** Runs `act`. What it throws is a failure where `isFailure` knows it, and else a fault of ours. */
export const throwing = <A, E>(
  act: () => A,
  isFailure: (error: unknown) => error is E
): Effect.Effect<A, E> =>
  Effect.suspend(() => {
    try {
      return Effect.succeed(act())
    } catch (error) {
      return isFailure(error) ? Effect.fail(error) : Effect.die(error)
    }
  })

const isRefused = (error: unknown): error is Refused => error instanceof Refused

/** Runs `act`, and turns a refusal into what the method fails with. */
export const refusing = <A, E>(act: () => A, toError: (refused: Refused) => E): Effect.Effect<A, E> =>
  Effect.mapError(throwing(act, isRefused), toError)
