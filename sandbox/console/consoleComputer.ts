import type * as Effect from "effect/Effect"
import type { RelayDesk } from "../computers/relay/relayDesk.ts"
import type { ComputerFaults } from "../faults.ts"
import type { ConsoleServer } from "./consoleServer.ts"

interface ConnectedPhone {
  readonly id: string
  readonly label: string
  /** Milliseconds since the epoch. */
  readonly connectedAt: number
}

export interface ConsoleComputerState {
  readonly label: string
  readonly awake: boolean
  /** A link that pairs one phone; once used, a new one must be asked for. Null when none is open. */
  readonly pairingLink: string | null
  readonly phones: ReadonlyArray<ConnectedPhone>
  /** Keys of the capabilities that it has while nothing is switched off. */
  readonly capabilities: ReadonlyArray<string>
  /** What it took out of its mailbox, as it reads when opened. */
  readonly opened: ReadonlyArray<string>
  /** Methods and paths that a fault can be for. */
  readonly calls: ReadonlyArray<string>
}

/** What a computer lets the console show and do. */
export interface ConsoleComputer extends ConsoleServer<ComputerFaults> {
  readonly environmentId: string
  readonly origin: string
  readonly relayDesk: RelayDesk
  /** Asked anew whenever the console is drawn. */
  readonly state: Effect.Effect<ConsoleComputerState>
  /** The link before it no longer pairs. */
  readonly renewPairingLink: Effect.Effect<void>
  readonly rename: (label: string) => Effect.Effect<void>
  /** Asleep, a computer drops its sockets and answers nothing, until it is woken. */
  readonly setAwake: (awake: boolean) => Effect.Effect<void>
}
