import * as Effect from "effect/Effect"

/** The computer will not do what it is asked. The message is for the person who asked. */
export class Refused extends Error {}

/** Runs `act`, and turns a refusal into what the method fails with. */
export const refusing = <A, E>(act: () => A, toError: (message: string) => E): Effect.Effect<A, E> =>
  Effect.suspend(() => {
    try {
      return Effect.succeed(act())
    } catch (error) {
      return error instanceof Refused ? Effect.fail(toError(error.message)) : Effect.die(error)
    }
  })
