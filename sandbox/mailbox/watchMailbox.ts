import * as Effect from "effect/Effect"

const EVERY = "200 millis"

/** Has a computer look into its mailbox again and again, for as long as it runs. */
export const watchMailbox = (look: () => Promise<void>) =>
  Effect.promise(look).pipe(
    Effect.andThen(Effect.sleep(EVERY)),
    Effect.forever,
    Effect.forkScoped,
    Effect.asVoid
  )
