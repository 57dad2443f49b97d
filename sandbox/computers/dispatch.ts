import type {
  ClientOrchestrationCommand,
  DispatchResult
} from "@quarnix/contracts/orchestration/orchestrationCommands"
import * as Effect from "effect/Effect"
import type { Computer } from "./computer.ts"
import { CommandRefused } from "./refusal.ts"

export const dispatch = (
  _computer: Computer,
  command: ClientOrchestrationCommand
): Effect.Effect<DispatchResult, CommandRefused> =>
  Effect.fail(new CommandRefused(`not yet: ${command.type}`))
