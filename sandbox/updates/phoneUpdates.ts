import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import { createHash } from "node:crypto"
import { existsSync, readFileSync, realpathSync } from "node:fs"
import * as path from "node:path"
import type { FaultSwitches, ServiceFaults } from "../faults.ts"
import { signatureOf } from "./signingKey.ts"

/** Where phones ask for newer code, as `expo-updates` does. */
const PHONE_UPDATES_PATH = "/app/phone"

/** The app for Android that was bundled last. */
const BUNDLED = path.join(import.meta.dirname, "../../.cache/android/latest")

export const UNSIGNED = "unsigned-updates"
export const WRONGLY_SIGNED = "wrongly-signed-updates"

/** A new release of the same code. */
export interface Publication {
  readonly id: string
  readonly at: Date
}

interface Bundled {
  readonly bundle: string
  readonly assets: ReadonlyArray<{ readonly path: string; readonly ext: string }>
}

const filesOf = (folder: string) => {
  const { assets, bundle }: Bundled = JSON.parse(readFileSync(path.join(folder, "metadata.json"), "utf8"))
    .fileMetadata.android
  return [{ path: bundle, ext: "js" }, ...assets].map(({ ext, path: file }) => {
    const at = path.join(folder, file)
    // The code knows its pictures by the names that the bundler gave them.
    return {
      at,
      ext,
      key: path.basename(file),
      hash: createHash("sha256").update(readFileSync(at)).digest("base64url")
    }
  })
}

/** A release is a manifest, which says what its files are, and a signature of that. */
export const phoneUpdateRoutes = (
  published: () => Publication | null,
  faults: FaultSwitches<ServiceFaults>
) => {
  let known: { readonly folder: string; readonly files: ReturnType<typeof filesOf> } | undefined
  const files = () => {
    if (!existsSync(BUNDLED)) return []
    const folder = realpathSync(BUNDLED)
    if (known?.folder !== folder) known = { folder, files: filesOf(folder) }
    return known.files
  }

  const manifestFor = (release: Publication, { headers }: HttpServerRequest.HttpServerRequest): string => {
    const assets = files().map(({ ext, hash, key }) => ({
      hash,
      key,
      contentType: ext === "js" ? "application/javascript" : "application/octet-stream",
      fileExtension: `.${ext}`,
      url: `${PHONE_UPDATES_PATH}/${key}`
    }))
    return JSON.stringify({
      id: release.id,
      createdAt: release.at.toISOString(),
      runtimeVersion: headers["expo-runtime-version"] ?? "",
      launchAsset: assets[0],
      assets: assets.slice(1),
      metadata: {},
      extra: {}
    })
  }

  const manifest = Effect.map(HttpServerRequest.HttpServerRequest, (request) => {
    const release = published()
    const protocol = { "expo-protocol-version": "1", "cache-control": "no-store" }
    const isKnown = release?.id === request.headers["expo-current-update-id"]
    if (release === null || isKnown || files().length === 0)
      return HttpServerResponse.empty({ status: 204, headers: protocol })
    const text = manifestFor(release, request)
    const signature = signatureOf(faults.isOn(WRONGLY_SIGNED) ? `${text} ` : text)
    return HttpServerResponse.text(text, {
      contentType: "application/expo+json",
      headers: {
        ...protocol,
        ...(!faults.isOn(UNSIGNED) && { "expo-signature": `sig="${signature}", keyid="main"` })
      }
    })
  })

  const file = Effect.gen(function* () {
    const { key } = yield* HttpRouter.params
    const found = files().find((each) => each.key === key)
    return found === undefined
      ? HttpServerResponse.empty({ status: 404 })
      : HttpServerResponse.uint8Array(readFileSync(found.at))
  })

  return [
    HttpRouter.route("GET", PHONE_UPDATES_PATH, manifest),
    HttpRouter.route("GET", `${PHONE_UPDATES_PATH}/:key`, file)
  ]
}
