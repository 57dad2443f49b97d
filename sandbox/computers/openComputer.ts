import type { Store } from "../store.ts"
import { Computer } from "./computer.ts"
import { capabilitiesOf } from "./computerFeatures.ts"
import type { ComputerKind } from "./computerKind.ts"
import { layOutComputerTables } from "./computerTables.ts"

/** A computer with what its features need. None of them has started yet. */
export const openComputer = (
  store: Store,
  dataFolder: string,
  kind: ComputerKind,
  paceMs?: number
): Computer => {
  layOutComputerTables(store)
  return new Computer(store, dataFolder, kind, capabilitiesOf(kind), paceMs)
}
