import { createRequire } from "node:module"
import { afterEach, expect, it, vi } from "vitest"

const build: (given: { readonly config: object }) => object = createRequire(import.meta.url)(
  "./app.config.js"
)

afterEach(() => vi.unstubAllEnvs())

it.each([
  ["UPDATE_URL", "https://updates.test/veskora", "updates.pem", true],
  ["SERVICE_ORIGIN", "http://127.0.0.1:4310", "", true],
  ["UPDATE_URL", "http://updates.test/veskora", "updates.pem", false],
  // Without a certificate, anyone who controls the address could have the app run any code.
  ["UPDATE_URL", "https://updates.test/veskora", "", false],
  ["SERVICE_ORIGIN", "http://127.0.0.1.evil.test", "", false]
])(
  "a build with the %s %s and the certificate %j is made or not: %s",
  (name, address, certificate, isMade) => {
    vi.stubEnv(name, address)
    vi.stubEnv("UPDATE_CERTIFICATE", certificate)
    const built = () => JSON.stringify(build({ config: {} }))
    if (isMade) expect(built()).toContain(address)
    else expect(built).toThrow(name)
  }
)
