import { connectionByHand } from "@quarnix/client-runtime/connection/supervisor.testing"
import { EnvironmentCacheStore } from "@quarnix/client-runtime/platform/persistence"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { ThreadId } from "@quarnix/contracts/identifiers"
import { WsRpcGroup } from "@quarnix/contracts/rpc/wsRpcGroup"
import { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as ManagedRuntime from "effect/ManagedRuntime"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import type { Any, AnyWithProps } from "effect/rpc/Rpc"
import * as RpcSchema from "effect/rpc/RpcSchema"
import * as Schema from "effect/Schema"
import { readdirSync, readFileSync } from "node:fs"
import * as path from "node:path"
import { expect, it, vi } from "vitest"
import { COMPUTER_FEATURES } from "../../sandbox/computers/computerFeatures.ts"
import { OFFICE_COMPUTER } from "../../sandbox/computers/computerIdentity.ts"
import { openComputer } from "../../sandbox/computers/openComputer.ts"
import { openStore } from "../../sandbox/store.ts"
import { temporaryFolder } from "../../sandbox/temporaryFolder.testing.ts"
import type { Known } from "../connection/cachedQuery"
import { ClientCacheKind } from "../persistence/database/clientCacheKind"
import { layer as databaseLayer, MobileDatabase } from "../persistence/database/MobileDatabase"
import { make as makeCacheStore } from "../persistence/database/MobileEnvironmentCacheStore"
import { loadUnlistedCases } from "../persistence/database/unlistedCases"

// Today's app has to read what old programs on the computers send, and what older versions of the app have stored. When this
// test fails, change the contract or its reader, never the frozen file: docs/adding.md.

const read = (name: string) => JSON.parse(readFileSync(path.join(import.meta.dirname, name), "utf8"))

interface Row {
  readonly kind: ClientCacheKind
  readonly cacheKey: string
  readonly schemaVersion: number
  readonly payload: Readonly<Record<string, unknown>>
}
const rows: ReadonlyArray<Row> = read("rows.json")

const office = Effect.runSync(connectionByHand)
const { environmentId } = office
const database = await ManagedRuntime.make(databaseLayer).runPromise(MobileDatabase)
const cache = await Effect.runPromise(Effect.provideService(makeCacheStore, MobileDatabase, database))
vi.doMock("../connection/runtime/connectionRuntime", () => ({
  connectionAtomRuntime: Atom.runtime(
    Layer.mergeAll(
      office.registry,
      Layer.succeed(MobileDatabase, database),
      Layer.succeed(EnvironmentCacheStore, cache)
    )
  )
}))
const { projectFaviconUrlAtom } = await import("../connection/assets/assetUrlFavicons")
const { lastContactAtom } = await import("../connection/lastContact")
const { caseFolderAtom } = await import("../case-files/folders/caseFolderAtom")
const { caseTextAtom } = await import("../case-files/papers/caseTextAtom")
const { caseListAtom } = await import("../docket/caseListAtom")
const { caseMaterialsAtom, caseOverviewAtom } = await import("../cases/data/caseDetailAtoms")
const { threadMarksAtom } = await import("../feed/marks/threadMarksAtom")
const { blockMarksAtom } = await import("../markdown/cards/host/blockMethods")
const { loadReportedName } = await import("../pairing/reportedName")
const { revenueAtom } = await import("../revenue/useRevenueSummary")
const { assistantAtom } = await import("../steward/data/assistantAtom")
const { workbenchOf } = await import("../mailbox/records/workbenchAnswers")

const frozen = readdirSync(path.join(import.meta.dirname, "answers")).map((file) => path.parse(file).name)

/** What the app has understood of an answer. A list leaves out what it doesn't know, without an error. */
const understood = (schema: Schema.Top) => {
  const codec = Schema.make<Schema.Codec<unknown>>(Schema.toCodecJson(schema).ast)
  const decode = Schema.decodeUnknownSync(codec)
  const encode = Schema.encodeSync(codec)
  return (answer: unknown) => JSON.parse(JSON.stringify(encode(decode(answer)) ?? null))
}

it.each(frozen)("understands how computers answer %s that were never updated", (method) => {
  const { errorSchema, successSchema } = WsRpcGroup.requests.get(method) as Any & AnyWithProps
  const isStream = RpcSchema.isStreamSchema(successSchema)
  const answer = understood(isStream ? successSchema.success : successSchema)
  const failure = understood(isStream ? successSchema.error : errorSchema)
  const { failures, full, least } = read(`answers/${method}.json`)
  expect({
    full: full.map(answer),
    least: least.map(answer),
    failures: failures.map(failure)
  }).toMatchObject({ full, least, failures })
})

/** A record without one of its fields, and the same with null in its place; for each field, however deep. */
const missing = (
  value: unknown
): ReadonlyArray<readonly [name: string, without: unknown, asNull: unknown]> => {
  if (typeof value !== "object" || value === null) return []
  if (Array.isArray(value)) {
    return value.flatMap((entry, index) =>
      missing(entry).map(([name, ...both]) => {
        const [without, asNull] = both.map((each) => value.with(index, each))
        return [`${index}.${name}`, without, asNull] as const
      })
    )
  }
  return Object.entries(value).flatMap(([name, field]) => {
    const { [name]: _, ...without } = value as Record<string, unknown>
    return [
      [name, without, { ...value, [name]: null }] as const,
      ...missing(field).map(([within, ...both]) => {
        const [left, right] = both.map((each) => ({ ...value, [name]: each }))
        return [`${name}.${within}`, left, right] as const
      })
    ]
  })
}

it.each(frozen.filter((method) => method.startsWith("veskora.")))(
  "takes null in an answer of %s for a field that is not there",
  (method) => {
    const { successSchema } = WsRpcGroup.requests.get(method) as Any & AnyWithProps
    const isRead = Schema.decodeUnknownExit(successSchema as Schema.Codec<unknown>)
    const refused = read(`answers/${method}.json`).full.flatMap((answer: unknown) =>
      missing(answer).flatMap(([name, ...both]) => {
        const [without, asNull] = both.map((each) => Exit.isSuccess(isRead(each)))
        return without === asNull ? [] : [name]
      })
    )
    expect(refused).toEqual([])
  }
)

it("knows an answer of each method that computers have", () => {
  const data = temporaryFolder()
  const computer = openComputer(openStore(data), data, OFFICE_COMPUTER)
  const methods = Object.values(COMPUTER_FEATURES)
    .flatMap(({ start }) => start(computer).methods ?? [])
    .flatMap(({ changes, reads }) => Object.keys({ ...changes, ...reads }))
  const help = "`npx node scripts/freezeAnswers.ts <method>` writes down the answers of a new method"
  expect(frozen.toSorted(), help).toEqual(methods.toSorted())
})

const cached = async <Content>(load: Effect.Effect<Option.Option<Content>, unknown>) =>
  Option.getOrThrow(await Effect.runPromise(load))

const shown = async <Content>(cell: Atom.Atom<Content>) => {
  appAtomRegistry.mount(cell)
  await settled()
  return appAtomRegistry.get(cell)
}

const answered = async (cell: Atom.Atom<Known<unknown>>) => (await shown(cell)).answer

/** How the app reads each kind of row. */
const readers: Record<ClientCacheKind, (cacheKey: string) => Promise<unknown>> = {
  shell: async (key) => {
    const { projects, threads, ...asOf } = await cached(cache.loadShell(environmentId))
    const entry = [...projects, ...threads].find(({ id }) => key.endsWith(`:${id}`))
    return entry ?? { ...asOf, projects: [], threads: [] }
  },
  thread: (key) => cached(cache.loadThread(environmentId, ThreadId.make(key))),
  "thread-marks": (key) => shown(threadMarksAtom({ environmentId, threadId: ThreadId.make(key) })),
  "block-marks": (key) =>
    answered(blockMarksAtom({ environmentId, input: { threadId: ThreadId.make(key) } })),
  "server-config": async () =>
    Schema.encodeSync(Schema.toCodecJson(ServerConfig))(await cached(cache.loadServerConfig(environmentId))),
  "vcs-refs": (key) => cached(cache.loadVcsRefs(environmentId, key)),
  "project-favicon": (key) => shown(projectFaviconUrlAtom({ environmentId, cwd: JSON.parse(key)[1] })),
  workbench: () => answered(workbenchOf(environmentId)),
  "case-list": (key) => {
    if (key === "snapshot") return answered(caseListAtom({ environmentId, input: {} }))
    const [, , projectId, part] = JSON.parse(key)
    const detailAtom = part === "overview" ? caseOverviewAtom : caseMaterialsAtom
    return answered(detailAtom({ environmentId, input: { projectId } }))
  },
  assistant: async () => (await shown(assistantAtom(environmentId))).answer?.snapshot,
  revenue: () => answered(revenueAtom({ environmentId, input: {} })),
  "last-contact": () => shown(lastContactAtom(environmentId)),
  "reported-name": () =>
    cached(Effect.provideService(loadReportedName(environmentId), MobileDatabase, database)),
  "case-folder": (key) => {
    const [cwd, partialPath] = JSON.parse(key)
    return answered(caseFolderAtom({ environmentId, input: { cwd, partialPath } }))
  },
  "case-text": (key) => {
    const [cwd, relativePath] = JSON.parse(key)
    return answered(caseTextAtom({ environmentId, input: { cwd, relativePath } }))
  },
  "unlisted-case": async (key) => {
    const cases = loadUnlistedCases(environmentId)
    return (await Effect.runPromise(Effect.provideService(cases, MobileDatabase, database))).find(
      ({ id }) => id === key
    )
  }
}

it("finds again what earlier versions of the app have stored of a computer", async () => {
  for (const { cacheKey, kind, payload, schemaVersion } of rows) {
    const text = JSON.stringify(payload)
    await Effect.runPromise(database.saveCache(environmentId, kind, cacheKey, schemaVersion, text))
  }
  expect(new Set(rows.map(({ kind }) => kind))).toEqual(new Set(ClientCacheKind.literals))
  for (const { cacheKey, kind, payload } of rows) {
    const { at, config, dataUrl, refs, snapshot, summary } = payload
    const found = await readers[kind](cacheKey)
    expect({ kind, found: JSON.parse(JSON.stringify(found)) }).toMatchObject({
      kind,
      found: snapshot ?? summary ?? config ?? refs ?? dataUrl ?? at ?? payload
    })
  }
})
