import { createRequire } from "node:module"
import appJson from "../../../mobile/app.json" with { type: "json" }
import { UPDATE_CERTIFICATE } from "../../../sandbox/updates/updateCertificate.ts"

export interface Build extends Readonly<Record<string, unknown>> {
  readonly updates: {
    readonly url: string
    readonly codeSigningCertificate?: string
    readonly codeSigningMetadata?: { readonly keyid: string }
  }
}

const configure: (given: { readonly config: object }) => Build = createRequire(import.meta.url)(
  "../../../mobile/app.config.js"
)

/** What the app is told when it is built for a phone whose services are at that address. */
export const buildFor = (service: string): Build => {
  process.env["SERVICE_ORIGIN"] = service
  process.env["UPDATE_URL"] = `${service}/app/phone`
  process.env["UPDATE_CERTIFICATE"] = UPDATE_CERTIFICATE
  return configure({ config: appJson.expo })
}
