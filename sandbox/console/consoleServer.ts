import * as Effect from "effect/Effect"
import type { FaultSwitches, ServiceFaults } from "../faults.ts"

interface ConsoleButton {
  readonly label: string
  readonly press: Effect.Effect<void>
}

/** A text that stands in for something outside of the sandbox, such as what is said into a microphone. */
interface ConsoleText {
  readonly label: string
  readonly read: () => string
  readonly write: (text: string) => void
}

/** What people and tests can make happen to a part of the sandbox, by names that are also its addresses. */
export interface ConsolePart {
  readonly buttons?: Readonly<Record<string, ConsoleButton>>
  /** Labels by name. The part asks `faults.isOn(name)` whenever it is about to act. */
  readonly switches?: Readonly<Record<string, string>>
  readonly texts?: Readonly<Record<string, ConsoleText>>
  /** Letters that came sealed, as they read when opened, the newest first. Asked anew whenever the console is drawn. */
  readonly opened?: () => ReadonlyArray<string>
}

/** A server of the sandbox, as the console lets things go wrong with it. */
export interface ConsoleServer<Faults extends ServiceFaults = ServiceFaults> extends ConsolePart {
  readonly faults: FaultSwitches<Faults>
}

export const press = ({ buttons }: ConsolePart, name: string): Effect.Effect<void> =>
  buttons?.[name]?.press ?? Effect.die(new Error(`There is no button "${name}".`))
