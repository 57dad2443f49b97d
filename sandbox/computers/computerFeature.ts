import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { WsRpcGroup } from "@quarnix/contracts/rpc/wsRpcGroup"
import type * as Effect from "effect/Effect"
import type { HttpPlatform } from "effect/http/HttpPlatform"
import type * as HttpRouter from "effect/http/HttpRouter"
import type * as RpcGroup from "effect/rpc/RpcGroup"
import type * as Scope from "effect/Scope"
import type { ConsolePart } from "../console/consoleServer.ts"
import type { Computer } from "./computer.ts"
import type { Capability } from "./computerKind.ts"
import type { PracticeCase } from "./practice/practiceCase.ts"
import type { WhileAsleep } from "./sleeping/whileAsleep.ts"

type SocketHandlers = Partial<RpcGroup.HandlersFrom<RpcGroup.Rpcs<typeof WsRpcGroup>>>

/** Methods of the socket that follow the same rules, by their names. */
export interface ServedMethods {
  /** They came with this capability: a computer without it has never heard of them. */
  readonly capability?: Capability
  /** Methods that change nothing. A client that may only read can call them. */
  readonly reads?: SocketHandlers
  readonly changes?: SocketHandlers
}

/** One part of what computers do. All of it lies in its folder, but for a line in `computerFeatures.ts`. */
export interface ComputerFeature {
  /** As a computer of today reports them. Older ones lack some. */
  readonly capabilities?: Partial<ExecutionEnvironmentCapabilities>
  /** Steps for `layOutTables`. Every row says whose it is, by the key of the computer. */
  readonly tables?: ReadonlyArray<string>
  /** Called once for each computer that starts. What only this feature knows of the computer is made in here. */
  readonly start: (computer: Computer) => StartedFeature
}

export interface StartedFeature extends ConsolePart, Partial<WhileAsleep> {
  readonly methods?: ReadonlyArray<ServedMethods>
  readonly routes?: ReadonlyArray<HttpRouter.Route<unknown, HttpPlatform>>
  /** Called once in the life of a computer, for what it brings along from the time before. */
  readonly seed?: (cases: ReadonlyArray<PracticeCase>, now: number) => void
  /** Begins once everything has its past, and goes on for as long as the computer runs. */
  readonly work?: Effect.Effect<void, never, Scope.Scope>
}
