import * as Effect from "effect/Effect"
import type * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Layer from "effect/Layer"
import * as Schema from "effect/Schema"
import type { ServiceFaults } from "../faults.ts"
import { action, param, readBody, refuse } from "./actions.ts"
import type { ConsoleServer } from "./consoleServer.ts"

/** What the page needs to let things go wrong with a server. */
export const showFaults = ({ buttons = {}, faults, switches = {}, texts = {} }: ConsoleServer) => ({
  buttons: Object.entries(buttons).map(([name, { label }]) => ({ name, label })),
  faults: faults.now,
  switches: Object.entries(switches).map(([name, label]) => ({ name, label })),
  texts: Object.entries(texts).map(([name, { label, read }]) => ({ name, label, text: read() }))
})

/** Ways to act on one of several servers of a kind. Each answers with the server as it is afterwards. */
export const makeServerAction =
  <Server, Shown, R0 = never>(
    kind: "computers" | "services",
    servers: ReadonlyMap<string, Server>,
    show: (server: Server) => Effect.Effect<Shown, never, R0>
  ) =>
  <R>(
    method: "POST" | "PATCH" | "DELETE",
    name: string,
    act: (server: Server) => Effect.Effect<void, HttpServerResponse.HttpServerResponse, R>
  ) =>
    action(
      method,
      `/console/${kind}/:server/${name}`,
      Effect.gen(function* () {
        const id = yield* param("server")
        const server = servers.get(id)
        if (server === undefined) return yield* refuse(404, `There is no ${id} among the ${kind}.`)
        yield* act(server)
        return yield* show(server)
      })
    )

/** What can be done to every server: its switches are set and put right, its texts written, its buttons pressed. */
export const faultActions = <Faults extends ServiceFaults, Server extends ConsoleServer<Faults>>(
  serverAction: ReturnType<typeof makeServerAction<Server, unknown>>,
  change: Schema.ConstraintDecoder<Partial<Faults>>
) =>
  Layer.mergeAll(
    serverAction("PATCH", "faults", ({ faults, switches = {} }) =>
      Effect.gen(function* () {
        const changes = yield* readBody(change)
        const unknown = changes.on?.find((name) => !(name in switches))
        if (unknown !== undefined) return yield* refuse(400, `There is no switch "${unknown}".`)
        faults.set(changes)
      })
    ),
    serverAction("DELETE", "faults", ({ faults }) => Effect.sync(() => faults.reset())),
    serverAction("POST", "texts/:text", ({ texts = {} }) =>
      Effect.gen(function* () {
        const name = yield* param("text")
        const { text } = yield* readBody(Schema.Struct({ text: Schema.String }))
        if (!(name in texts)) return yield* refuse(404, `There is no text "${name}".`)
        texts[name]?.write(text)
      })
    ),
    serverAction("POST", ":button", ({ buttons = {} }) =>
      Effect.gen(function* () {
        const name = yield* param("button")
        const button = buttons[name]
        if (button === undefined) return yield* refuse(404, `There is no button "${name}".`)
        yield* button.press
      })
    )
  )
