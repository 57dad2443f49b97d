import { createHash, createVerify, randomUUID, X509Certificate } from "node:crypto"
import { readFileSync } from "node:fs"
import * as path from "node:path"
import appJson from "../../../mobile/app.json" with { type: "json" }
import { type Build, buildFor } from "./buildFor.ts"
import type { Network } from "./network.ts"

const MOBILE = path.join(import.meta.dirname, "../../../mobile")

const CODE_SIGNING = "1.3.6.1.5.5.7.3.3"

interface Release {
  readonly id: string
  readonly createdAt: string
}

interface Manifest extends Release {
  readonly launchAsset: { readonly url: string; readonly hash: string }
}

/** The code that came with the installation. */
const EMBEDDED: Release = { id: randomUUID(), createdAt: "2026-01-01T00:00:00.000Z" }

/** Throws like the system, which checks nothing where the build has no certificate. */
const checkSignature = ({ updates }: Build, manifest: string, header: string | null) => {
  if (updates.codeSigningCertificate === undefined) return
  if (header === null) throw new Error("No expo-signature header specified")
  const [, signature = ""] = /\bsig="([^"]*)"/.exec(header) ?? []
  const [, keyId = "root"] = /\bkeyid="([^"]*)"/.exec(header) ?? []
  if (keyId !== (updates.codeSigningMetadata?.keyid ?? "root")) throw new Error(`Unknown key ${keyId}`)
  const certificate = new X509Certificate(readFileSync(path.join(MOBILE, updates.codeSigningCertificate)))
  const { keyUsage, publicKey, validFromDate, validToDate } = certificate
  const isValid = validFromDate.getTime() < Date.now() && Date.now() < validToDate.getTime()
  if (!isValid || !certificate.verify(publicKey) || !keyUsage.includes(CODE_SIGNING)) {
    throw new Error("The certificate signs no code")
  }
  if (!createVerify("sha256").update(manifest).verify(publicKey, signature, "base64")) {
    throw new Error("Incorrect signature")
  }
}

/** Fetches newer versions of the app's code for the next start. What runs then is the same bundle under another name. */
export class Updates {
  readonly build: Build
  readonly #fetch: Network["fetch"]
  /** The manifest, exactly as it was signed. */
  #downloaded: string | null = null

  constructor(service: string, fetch: Network["fetch"]) {
    this.build = buildFor(service)
    this.#fetch = fetch
  }

  /** The system's module for updates, made anew for each start of the app. */
  readonly module = (restart: () => void) => {
    const manifestString = this.#downloaded ?? JSON.stringify(EMBEDDED)
    const running: Release = JSON.parse(manifestString)

    /** The newest release, or null if nothing is newer than what runs. */
    const newest = async () => {
      const { url } = this.build.updates
      const answer = await this.#fetch(url, {
        headers: {
          "expo-runtime-version": appJson.expo.version,
          "expo-current-update-id": running.id
        }
      })
      if (!answer.ok) throw new Error(`The service of updates answered with ${answer.status}`)
      const text = await answer.text()
      if (answer.status === 204) return null
      checkSignature(this.build, text, answer.headers.get("expo-signature"))
      const manifest: Manifest = JSON.parse(text)
      return manifest.createdAt > running.createdAt ? { text, manifest } : null
    }

    return {
      isEnabled: true,
      isEmbeddedLaunch: this.#downloaded === null,
      manifestString,
      updateId: running.id,
      commitTime: Date.parse(running.createdAt),
      initialContext: {},
      checkForUpdateAsync: async () => ({
        isAvailable: (await newest()) !== null,
        isRollBackToEmbedded: false
      }),
      fetchUpdateAsync: async () => {
        const update = await newest()
        if (update === null) return { isNew: false, isRollBackToEmbedded: false }
        const { hash, url } = update.manifest.launchAsset
        const code = await (await this.#fetch(new URL(url, this.build.updates.url))).arrayBuffer()
        if (createHash("sha256").update(new Uint8Array(code)).digest("base64url") !== hash) {
          throw new Error("File download was successful but base64url-encoded SHA-256 did not match expected")
        }
        this.#downloaded = update.text
        return { isNew: true, isRollBackToEmbedded: false }
      },
      // The app does not restart at once: the code that asks for it is still running.
      reload: async () => void setImmediate(restart)
    }
  }
}
