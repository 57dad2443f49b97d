import { createSign } from "node:crypto"
import { existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { UPDATE_CERTIFICATE } from "./updateCertificate.ts"

const FOLDER = path.dirname(UPDATE_CERTIFICATE)

const PRIVATE_KEY = "private-key.pem"

const DAY_MS = 24 * 60 * 60_000
const VALID_MS = 3650 * DAY_MS

const makeKeyIn = async (folder: string): Promise<void> => {
  const signing = await import("@expo/code-signing-certificates")
  const keyPair = signing.generateKeyPair()
  const now = Date.now()
  const certificate = signing.generateSelfSignedCodeSigningCertificate({
    keyPair,
    // Not every phone's clock is right.
    validityNotBefore: new Date(now - DAY_MS),
    validityNotAfter: new Date(now + VALID_MS),
    commonName: "Veskora sandbox"
  })
  const { privateKeyPEM } = signing.convertKeyPairToPEM(keyPair)
  writeFileSync(path.join(folder, PRIVATE_KEY), privateKeyPEM, { mode: 0o600 })
  writeFileSync(
    path.join(folder, path.basename(UPDATE_CERTIFICATE)),
    signing.convertCertificateToCertificatePEM(certificate)
  )
}

/** Makes the key that signs updates, unless there is one. Several sandboxes may start at once: the first key stays. */
export const ensureSigningKey = async (): Promise<void> => {
  if (existsSync(FOLDER)) return
  mkdirSync(path.dirname(FOLDER), { recursive: true })
  const made = mkdtempSync(`${FOLDER}-`)
  await makeKeyIn(made)
  try {
    renameSync(made, FOLDER)
  } catch {
    rmSync(made, { recursive: true })
  }
}

/** In base64, as phones check it with the certificate. */
export const signatureOf = (text: string): string =>
  createSign("sha256")
    .update(text)
    .sign(readFileSync(path.join(FOLDER, PRIVATE_KEY)), "base64")
