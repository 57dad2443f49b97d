import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { type EnvironmentShellSummary, summarizeShells } from "@quarnix/client-runtime/state/shell/shellAtoms"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import { mobilePreferencesAtom } from "../../persistence/preferences/preferencesState"
import { environmentCatalog } from "../environmentCatalog"
import { serverEnvironment } from "../environmentServers"
import { environmentShell, environmentShellSummaryAtom } from "../environmentShells"
import { connectionAtomRuntime } from "../runtime/connectionRuntime"
import { useCell } from "../useCell"
import { namesOfComputers } from "./computerNames"
import { computerPreferences } from "./computerPreferences"
import {
  createEnvironmentPresentationAtoms,
  mapsEqual,
  projectEnvironmentPresentation
} from "./environmentPresentation"
import {
  projectWorkspaceEnvironment,
  projectWorkspaceState,
  type WorkspaceEnvironment
} from "./workspaceState"

// The paired computers as every screen sees them.

export const environmentPresentations = createEnvironmentPresentationAtoms({
  catalogValueAtom: environmentCatalog.catalogValueAtom,
  stateAtom: environmentCatalog.stateAtom,
  serverConfigValueAtom: serverEnvironment.configValueAtom
})

const NO_NUMBERS: Readonly<Record<string, number>> = {}

/** The stored numbers of computers whose names read the same. Null until they have been read. */
const keptNumbersAtom = Atom.make((get) =>
  AsyncResult.getOrElse(
    AsyncResult.map(
      get(mobilePreferencesAtom),
      (stored) => computerPreferences.of(stored).computerNumbers ?? NO_NUMBERS
    ),
    () => null
  )
)

const namesAtom = Atom.make((get) =>
  namesOfComputers(
    [...get(environmentCatalog.catalogValueAtom).entries.values()].map(({ target }) => target),
    get(keptNumbersAtom) ?? NO_NUMBERS
  )
)

/** The stored numbers together with new ones. Null if there are no new ones to store. */
export const numbersToKeepAtom = Atom.make((get) => {
  const kept = get(keptNumbersAtom)
  if (kept === null) return null
  const given = [...get(namesAtom)].flatMap(([id, { number }]) =>
    number === null || number === kept[id] ? [] : [[id, number] as const]
  )
  return given.length === 0 ? null : { ...kept, ...Object.fromEntries(given) }
})

const nameAtom = (form: "full" | "short") =>
  Atom.make((get) => new Map([...get(namesAtom)].map(([id, name]) => [id, name[form]] as const))).pipe(
    Atom.withEquality(mapsEqual),
    Atom.withLabel(`mobile:computer-names:${form}`)
  )

/** The short name of each computer, for places that it shares with something else, such as a case. */
export const computerNamesAtom = nameAtom("short")
/** The name of each computer where computers are listed, chosen or removed. */
export const fullComputerNamesAtom = nameAtom("full")

/** The name of one computer, which also tells it from others of the same name. */
export const computerNameAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get) => get(computerNamesAtom).get(environmentId) ?? "电脑").pipe(
    Atom.withLabel(`mobile:computer-name:${environmentId}`)
  )
)

export const fullComputerName = (environmentId: EnvironmentId): string =>
  appAtomRegistry.get(fullComputerNamesAtom).get(environmentId) ?? "电脑"

const presentedEnvironmentsAtom = Atom.make((get) =>
  [...get(environmentPresentations.presentationsAtom)].map(([environmentId, presentation]) => ({
    ...projectEnvironmentPresentation(
      environmentId,
      presentation,
      get(relayPairingsAtom)?.get(environmentId)
    ),
    label: get(computerNameAtom(environmentId)),
    fullName: get(fullComputerNamesAtom).get(environmentId) ?? "电脑"
  }))
).pipe(Atom.withLabel("mobile:environments"))

export const workspaceEnvironmentsAtom = Atom.make((get) =>
  get(presentedEnvironmentsAtom).map(projectWorkspaceEnvironment)
).pipe(Atom.withLabel("mobile:workspace-environments"))

export const isCatalogReadyAtom = Atom.make((get) => get(environmentCatalog.catalogValueAtom).isReady)

const stateOf = (
  get: Atom.AtomContext,
  environments: ReadonlyArray<WorkspaceEnvironment>,
  shellSummary: EnvironmentShellSummary
) =>
  projectWorkspaceState({
    isReady: get(isCatalogReadyAtom),
    networkStatus: get(environmentCatalog.networkStatusValueAtom),
    environments,
    shellSummary
  })

const workspaceStateAtom = Atom.make((get) =>
  stateOf(get, get(workspaceEnvironmentsAtom), get(environmentShellSummaryAtom))
).pipe(Atom.withLabel("mobile:workspace-state"))

const stateOfComputerAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get) =>
    stateOf(
      get,
      get(workspaceEnvironmentsAtom).filter((each) => each.environmentId === environmentId),
      summarizeShells([get(environmentShell.stateValueAtom(environmentId))])
    )
  ).pipe(Atom.withLabel(`mobile:workspace-state:${environmentId}`))
)

const catalogStatusAtom = connectionAtomRuntime.atom(() =>
  Stream.unwrap(
    Effect.map(EnvironmentRegistry, ({ catalogStatus }) => SubscriptionRef.changes(catalogStatus))
  )
)

export const useEnvironments = () => ({
  isReady: useAtomValue(isCatalogReadyAtom),
  networkStatus: useAtomValue(environmentCatalog.networkStatusValueAtom),
  /** All computers, in the order in which they were paired. */
  environments: useAtomValue(presentedEnvironmentsAtom),
  presentationById: useAtomValue(environmentPresentations.presentationsAtom)
})

export const useEnvironmentPresentation = (environmentId: EnvironmentId | null) => ({
  isReady: useAtomValue(isCatalogReadyAtom),
  presentation: useCell(
    environmentId === null ? null : environmentPresentations.presentationAtom(environmentId)
  )
})

export const useWorkspaceState = () => ({
  environments: useAtomValue(workspaceEnvironmentsAtom),
  state: useAtomValue(workspaceStateAtom)
})

/** The state of one computer by itself or, without an id, of all together. */
export const useComputerState = (environmentId: EnvironmentId | null) =>
  useAtomValue(environmentId === null ? workspaceStateAtom : stateOfComputerAtom(environmentId))

/** True while the saved computers could not be read. They are being tried again. */
export const useIsCatalogUnreadable = (): boolean =>
  AsyncResult.getOrElse(useAtomValue(catalogStatusAtom), () => "ready") === "unreadable"
