import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { isRelayOnlyBackendOrigin } from "@quarnix/client-runtime/relay/relayPairing"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Predicate from "effect/Predicate"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import { type CachePlace, loadCachedRecord } from "../../persistence/database/cachedRecord"
import { MobileDatabase } from "../../persistence/database/MobileDatabase"
import { shrunkIcon } from "../../platform/media/shrunkIcon"
import { connectionAtomRuntime } from "../runtime/connectionRuntime"
import { assetUrlAtom } from "./assetUrls"
import { resolveAssetUrl } from "./assetUrlState"
import { fileOriginAtom } from "./fileOrigin"

// The icons that cases have in their folders. They show at once after a restart and while their computer is away.

export interface ProjectFavicon {
  readonly environmentId: EnvironmentId
  /** The folder of the case. */
  readonly cwd: string
  readonly faviconPath?: string | null
}

/** Names the icon of a case, whatever it looks like today. */
const getProjectFaviconResourceKey = ({ cwd, environmentId, faviconPath }: ProjectFavicon): string =>
  JSON.stringify([environmentId, cwd, faviconPath || null])

const lastSegmentOf = (url: string): string =>
  url
    .replace(/[?#].*$/s, "")
    .split("/")
    .at(-1) ?? url

/** Stands at the end of an address where a case has no icon. */
const MISSING = "project-favicon-missing"

export const isProjectFaviconFallbackUrl = (url: string): boolean => lastSegmentOf(url) === MISSING

/** The longest data URL that is kept, in letters. Of a larger icon, a smaller copy is kept. */
const LONGEST_KEPT = 32_768

/** The size of the largest icon, in bytes. A larger file is not kept, but loaded from its computer each time. */
const LARGEST_FILE = 4_194_304

/** The sides of the smaller copy, in pixels. The second is tried if the first makes too long a text, as many colours do. */
const SIDES = [96, 48]

const Row = Schema.fromJsonString(
  Schema.Struct({
    /** The end of the picture's address, which changes with the picture. */
    revision: Schema.String,
    dataUrl: Schema.String.check(
      Schema.isMaxLength(LONGEST_KEPT),
      Schema.isPattern(/^data:image\/[\w.+-]+;base64,[\w+/]+={0,2}$/)
    )
  })
)

const shrink = async (url: string): Promise<string | null> => {
  for (const side of SIDES) {
    const dataUrl = await shrunkIcon(url, side)
    if (dataUrl.length <= LONGEST_KEPT) return dataUrl
  }
  return null
}

/** Loads a picture as a data URL. Null when it is no picture, or too large to be kept. */
const load = async (url: string, signal: AbortSignal): Promise<string | null> => {
  const response = await fetch(url, { signal })
  const [type = ""] = (response.headers.get("content-type") ?? "").split(";")
  const mayBeIcon = Number(response.headers.get("content-length") ?? 0) <= LARGEST_FILE
  if (!response.ok || !type.startsWith("image/") || !mayBeIcon) return null
  const bytes = new Uint8Array(await response.arrayBuffer())
  if (bytes.length > LARGEST_FILE) return null
  if (bytes.length > LONGEST_KEPT) return shrink(url)
  const text = bytesToBase64Url(bytes)
  const base64 = text.replaceAll("-", "+").replaceAll("_", "/")
  const dataUrl = `data:${type.trim()};base64,${base64.padEnd(Math.ceil(base64.length / 4) * 4, "=")}`
  return dataUrl.length <= LONGEST_KEPT ? dataUrl : shrink(url)
}

/** The icon at this address of the computer. It is loaded only if it has changed. */
const iconAt = Effect.fnUntraced(function* (place: CachePlace, url: string) {
  const { cacheKey, environmentId, kind } = place
  const database = yield* MobileDatabase
  if (isProjectFaviconFallbackUrl(url)) {
    yield* Effect.ignore(database.removeCache(environmentId, kind, cacheKey))
    return null
  }
  const revision = lastSegmentOf(url)
  const before = Option.getOrNull(yield* loadCachedRecord(Row, place).pipe(Effect.orElseSucceed(Option.none)))
  if (before?.revision === revision) return before.dataUrl
  const dataUrl = yield* Effect.tryPromise((signal) => load(url, signal)).pipe(
    Effect.orElseSucceed(() => null)
  )
  if (dataUrl === null) return before?.dataUrl ?? url
  const registry = yield* EnvironmentRegistry
  const payload = yield* Schema.encodeEffect(Row)({ revision, dataUrl })
  // The icon is not saved if its computer has been removed meanwhile.
  const save = database.saveCache(environmentId, kind, cacheKey, 1, payload)
  yield* Effect.ignore(registry.whileRegistered(environmentId, save))
  return dataUrl
})

const iconAtoms = Atom.family((key: string) => {
  const [environmentId, cwd, path] = JSON.parse(key) as [EnvironmentId, string, string | null]
  const place: CachePlace = { environmentId, kind: "project-favicon", cacheKey: key }
  const resource = { _tag: "project-favicon", cwd, ...(path !== null && { path }) } as const

  const addressAtom = Atom.make((get): string | null => {
    const baseUrl = get(fileOriginAtom(environmentId))
    if (baseUrl === null || isRelayOnlyBackendOrigin(baseUrl)) return null
    const asked = get(assetUrlAtom({ environmentId, input: { resource } }))
    if (AsyncResult.isFailure(asked)) {
      const isMissing = Predicate.isTagged(
        squashAtomCommandFailure(asked),
        "AssetProjectFaviconNotFoundError"
      )
      return isMissing ? MISSING : null
    }
    const answer = Option.getOrNull(AsyncResult.value(asked))
    return answer === null ? null : resolveAssetUrl(baseUrl, answer.relativeUrl)
  })
  const storedAtom = connectionAtomRuntime.atom(loadCachedRecord(Row, place))
  const freshAtom = connectionAtomRuntime.atom((get) => {
    const address = get(addressAtom)
    return address === null ? Effect.never : iconAt(place, address)
  })
  return Atom.make((get): string | null => {
    const fresh = AsyncResult.value(get(freshAtom))
    if (Option.isSome(fresh)) return fresh.value
    return Option.getOrNull(Option.flatten(AsyncResult.value(get(storedAtom))))?.dataUrl ?? null
  }).pipe(Atom.withLabel(`project-favicon:${key}`))
})

/** An address or data URL to draw the icon from. Null while nothing is known, and if the case has no icon. */
export const projectFaviconUrlAtom = (project: ProjectFavicon): Atom.Atom<string | null> =>
  iconAtoms(getProjectFaviconResourceKey(project))
