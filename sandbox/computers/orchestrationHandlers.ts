import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import * as Effect from "effect/Effect"
import type { Computer } from "./computer.ts"
import type { SocketHandlers } from "./socketCalls.ts"
import { shellStream, threadStream } from "./subscriptions.ts"

export const orchestrationHandlers = ({ orchestration }: Computer) =>
  ({
    [ORCHESTRATION_WS_METHODS.getArchivedShellSnapshot]: () =>
      Effect.sync(() => orchestration.shellSnapshot(true)),
    [ORCHESTRATION_WS_METHODS.subscribeShell]: (input) => shellStream(orchestration, input),
    [ORCHESTRATION_WS_METHODS.subscribeThread]: (input) => threadStream(orchestration, input)
  }) satisfies SocketHandlers
