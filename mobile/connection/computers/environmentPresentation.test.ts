import {
  AVAILABLE_CONNECTION_STATE,
  type ConnectionState
} from "@quarnix/client-runtime/connection/connectionState"
import { ConnectionBlockedError, ConnectionTransientError } from "@quarnix/client-runtime/connection/errors"
import type { PreparedConnection } from "@quarnix/client-runtime/connection/preparedConnection"
import type { ConnectionCatalogEntry } from "@quarnix/client-runtime/connection/registrations"
import {
  BearerConnectionProfile,
  BearerConnectionTarget,
  RelayConnectionTarget
} from "@quarnix/client-runtime/connection/targets"
import type { EnvironmentCatalog } from "@quarnix/client-runtime/state/environmentCatalogAtoms"
import { summarizeShells } from "@quarnix/client-runtime/state/shell/shellAtoms"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { expect, it } from "vitest"
import { createEnvironmentPresentationAtoms, projectEnvironmentPresentation } from "./environmentPresentation"
import { createRemoteEnvironmentProjectionAtoms } from "./remoteProjections"
import { projectWorkspaceEnvironment, projectWorkspaceState } from "./workspaceState"

const office = EnvironmentId.make("office")
const home = EnvironmentId.make("home")

const entry = (environmentId: EnvironmentId): ConnectionCatalogEntry => {
  const at = { environmentId, label: `${environmentId} 电脑`, connectionId: `bearer:${environmentId}` }
  const [httpBaseUrl, wsBaseUrl] = [`https://${environmentId}.test/`, `wss://${environmentId}.test/`]
  return {
    target: BearerConnectionTarget.make(at),
    profile: BearerConnectionProfile.make({ ...at, httpBaseUrl, wsBaseUrl })
  }
}

const setup = () => {
  const cells = AtomRegistry.make()
  const catalogValueAtom = Atom.make<EnvironmentCatalog>({
    isReady: true,
    entries: new Map([home, office].map((id) => [id, entry(id)]))
  })
  const stateAtom = Atom.family((_: EnvironmentId) =>
    Atom.make<AsyncResult.AsyncResult<ConnectionState>>(AsyncResult.initial())
  )
  const serverConfigAtom = Atom.family((_: EnvironmentId) => Atom.make<ServerConfig | null>(null))
  const preparedConnectionAtom = Atom.family((_: EnvironmentId) => Atom.make<PreparedConnection | null>(null))
  const presentations = createEnvironmentPresentationAtoms({
    catalogValueAtom,
    stateAtom,
    serverConfigValueAtom: serverConfigAtom
  })
  const open = <A>(cell: Atom.Atom<A>) => {
    cells.mount(cell)
    return () => cells.get(cell)
  }
  const projections = createRemoteEnvironmentProjectionAtoms({
    presentationAtom: presentations.presentationAtom,
    preparedConnectionAtom,
    serverConfigAtom
  })
  return {
    all: open(presentations.presentationsAtom),
    saved: open(projections.savedConnectionAtom(office)),
    runtime: open(projections.runtimeStateAtom(office)),
    catalogue: (ids: ReadonlyArray<EnvironmentId>) => {
      const { entries } = cells.get(catalogValueAtom)
      const kept = ids.map((id) => [id, entries.get(id) ?? entry(id)] as const)
      cells.set(catalogValueAtom, { isReady: true, entries: new Map(kept) })
    },
    connection: (id: EnvironmentId, change: Partial<ConnectionState>) =>
      cells.set(stateAtom(id), AsyncResult.success({ ...AVAILABLE_CONNECTION_STATE, ...change })),
    prepared: (connection: PreparedConnection) => cells.set(preparedConnectionAtom(office), connection)
  }
}

it("keeps every record of a computer the same until what it says changes", () => {
  const { all, catalogue, connection, prepared, runtime, saved } = setup()
  const read = () => ({ all: all(), home: all().get(home), saved: saved(), runtime: runtime() })
  const changed = (before: ReturnType<typeof read>) => {
    const after = read()
    return Object.keys(after).filter((key) => !Object.is(after[key as "all"], before[key as "all"]))
  }

  let before = read()
  // Nothing was heard of the connection yet. No screen may say that the computer is away.
  expect(before.runtime?.connectionState).toBe("connecting")
  catalogue([home, office])
  expect(changed(before)).toEqual([])

  // The first attempt, and its next stage: new states that look the same.
  connection(office, { phase: "connecting", attempt: 1 })
  connection(office, { phase: "connecting", attempt: 1, stage: "opening" })
  expect(changed(before)).toEqual([])
  connection(office, { phase: "connected", attempt: 1 })
  expect(changed(before)).toEqual(["all", "runtime"])

  before = read()
  prepared({
    environmentId: office,
    label: "",
    httpBaseUrl: "http://10.0.0.2:1/",
    socketUrl: "ws://10.0.0.2:1/ws?ticket=secret",
    httpAuthorization: { _tag: "Bearer", token: "t" },
    target: entry(office).target
  })
  expect(changed(before)).toEqual(["saved"])
  expect(saved()).toMatchObject({
    httpBaseUrl: "http://10.0.0.2:1/",
    wsBaseUrl: "ws://10.0.0.2:1",
    bearerToken: "t"
  })

  catalogue([home])
  expect([...all().keys()]).toEqual([home])
  expect([saved(), runtime()]).toEqual([null, null])
})

it("shows where a computer is saved until it is connected", () => {
  expect(setup().saved()).toEqual({
    environmentId: office,
    environmentLabel: "office 电脑",
    pairingUrl: "https://office.test/",
    displayUrl: "https://office.test/",
    httpBaseUrl: "https://office.test/",
    wsBaseUrl: "wss://office.test/",
    bearerToken: null,
    authenticationMethod: "bearer"
  })
})

it("sums up the state of all computers", () => {
  const away = new ConnectionTransientError({ reason: "network", detail: "Gone." })
  const taken = new ConnectionBlockedError({ reason: "replaced", detail: "Taken." })
  const states: Record<string, Partial<ConnectionState>> = {
    connected: { phase: "connected" },
    connecting: { phase: "connecting", attempt: 1 },
    reconnecting: { phase: "backoff", lastFailure: away },
    error: { phase: "blocked", lastFailure: taken },
    available: { phase: "available" }
  }
  const workspace = (names: ReadonlyArray<string>, networkStatus: "online" | "offline" = "online") => {
    const { all, catalogue, connection } = setup()
    catalogue(names.map((name) => EnvironmentId.make(name)))
    for (const name of names) connection(EnvironmentId.make(name), states[name]!)
    const environments = [...all()]
      .map(([id, presentation]) => projectEnvironmentPresentation(id, presentation))
      .map(projectWorkspaceEnvironment)
    return projectWorkspaceState({
      isReady: true,
      networkStatus,
      environments,
      shellSummary: summarizeShells([])
    })
  }
  const connected = workspace(["error", "connecting", "reconnecting", "connected"])
  expect(connected.connectionState).toBe("connected")
  expect(connected.hasReadyEnvironment).toBe(true)
  expect(connected.connectionError).toBe("这台电脑正在被另一部手机使用")
  expect(connected.replacedEnvironments.map(({ environmentId }) => environmentId)).toEqual(["error"])
  expect(connected.connectingEnvironments.map(({ environmentId }) => environmentId)).toEqual([
    "connecting",
    "reconnecting"
  ])
  expect(workspace(["connecting", "reconnecting"]).connectionState).toBe("reconnecting")
  expect(workspace(["available", "error"]).connectionState).toBe("error")
  expect(workspace(["connected"], "offline")).toMatchObject({
    connectionState: "offline",
    hasReadyEnvironment: false
  })
  expect(workspace([], "offline")).toMatchObject({ connectionState: "available", hasConnections: false })
})

it("knows a computer that is reached through the relay", () => {
  const target = RelayConnectionTarget.make({ environmentId: office, label: "办公室" })
  const connection = { phase: "connected", error: null, traceId: null, blockedReason: null } as const
  const presented = projectEnvironmentPresentation(office, {
    entry: { target },
    connection,
    serverConfig: null
  })
  expect(presented).toMatchObject({ displayUrl: null, relayManaged: true, relayOnly: false, label: "办公室" })
  expect(projectWorkspaceEnvironment(presented)).toMatchObject({ displayUrl: "", isRelayManaged: true })
})
