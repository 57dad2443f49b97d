import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { arrayElementsEqual } from "@quarnix/client-runtime/state/scopedKeys"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { environmentCatalog } from "../../connection/environmentCatalog"
import { environmentServerConfigsAtom } from "../../connection/environmentServers"

/** What a computer may let its phone do with conversations. */
export type ThreadCapability = keyof ExecutionEnvironmentCapabilities &
  (
    | "threadActiveReorder"
    | "threadPinning"
    | "threadPinReorder"
    | "threadSettlement"
    | "threadSnooze"
    | "threadTitleRegeneration"
  )

type Computers = ReadonlySet<EnvironmentId>

const computersAtom = (
  name: string,
  find: (get: Atom.AtomContext) => Iterable<EnvironmentId>
): Atom.Atom<Computers> =>
  Atom.make((get): Computers => new Set(find(get))).pipe(
    Atom.withEquality((a: Computers, b: Computers) => arrayElementsEqual([...a], [...b])),
    Atom.withLabel(name)
  )

/** The computers that have said that they can do this. */
export const capableComputersAtom = Atom.family((capability: ThreadCapability) =>
  computersAtom(`mobile:computers-with:${capability}`, (get) =>
    [...get(environmentServerConfigsAtom)]
      .filter(([, { environment }]) => environment.capabilities[capability] === true)
      .map(([environmentId]) => environmentId)
  )
)

/**
 * The computers that can do this, and those that have not yet said what they can do: what was settled there stays settled in
 * the list meanwhile.
 */
export const perhapsCapableComputersAtom = Atom.family((capability: ThreadCapability) =>
  computersAtom(`mobile:computers-perhaps-with:${capability}`, (get) => {
    const configs = get(environmentServerConfigsAtom)
    return [...get(environmentCatalog.catalogValueAtom).entries.keys()].filter(
      (environmentId) =>
        configs.get(environmentId)?.environment.capabilities[capability] ?? !configs.has(environmentId)
    )
  })
)

export const computerCan = (environmentId: EnvironmentId, capability: ThreadCapability): boolean =>
  appAtomRegistry.get(capableComputersAtom(capability)).has(environmentId)
