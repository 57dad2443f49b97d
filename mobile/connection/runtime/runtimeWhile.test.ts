import { isAtomCommandInterrupted } from "@quarnix/client-runtime/state/commandResult"
import { createRuntimeCommand, runAtomCommand } from "@quarnix/client-runtime/state/commands"
import { settled } from "@quarnix/shared/settled.testing"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { expect, it } from "vitest"
import { runtimeWhile } from "./runtimeWhile"

class Line extends Context.Service<Line, { readonly say: (words: string) => void }>()("test/Line") {}

it("ends with all that runs on it, and takes nothing up again when it comes back", async () => {
  const log: Array<string> = []
  const line = Layer.effect(
    Line,
    Effect.acquireRelease(
      // Opening a connection takes a moment.
      Effect.promise(settled).pipe(Effect.as({ say: (words: string) => void log.push(words) })),
      () => Effect.sync(() => void log.push("closed"))
    )
  )
  const isWanted = Atom.make(true).pipe(Atom.keepAlive)
  const runtime = runtimeWhile(isWanted, line)
  const say = createRuntimeCommand(runtime, {
    label: "say",
    execute: (words: string) =>
      Effect.flatMap(Line, (open) =>
        Effect.andThen(
          Effect.sync(() => open.say(words)),
          words === "wait" ? Effect.never : Effect.void
        )
      )
  })
  const cells = AtomRegistry.make()
  const keptForLater = runtime.atom(Effect.as(Line, "known")).pipe(Atom.setIdleTTL(300_000))
  cells.mount(keptForLater)()
  const waiting = runAtomCommand(cells, say, "wait", { reportFailure: false })
  await settled()
  await settled()
  expect(log).toEqual(["wait"])

  cells.set(isWanted, false)
  expect(isAtomCommandInterrupted(await waiting)).toBe(true)
  expect(isAtomCommandInterrupted(await runAtomCommand(cells, say, "now", { reportFailure: false }))).toBe(
    true
  )
  await settled()
  expect(log).toEqual(["wait", "closed"])

  cells.set(isWanted, true)
  await runAtomCommand(cells, say, "again")
  expect(log).toEqual(["wait", "closed", "again"])
})
