import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import { ServerSettings } from "./serverSettings.ts"
import { UsageLimitSourceId } from "./usageLimitSources.ts"
import { keepWithheldSecrets, withholdSecrets, WITHHELD_SECRET } from "./withheldSecrets.ts"

const stored = {
  usageLimitSources: { proxy: { kind: "cliproxy", url: "http://proxy", managementKey: "s3cret-1" } },
  providers: { antigravity: { apiKey: "s3cret-2" }, opencode: { serverPassword: "" } },
  providerInstances: {
    work: {
      driver: "codex",
      environment: [
        { name: "TOKEN", value: "s3cret-3", sensitive: true },
        { name: "TOKEN", value: "s3cret-4", sensitive: true },
        { name: "REGION", value: "cn" }
      ],
      config: { apiKey: "s3cret-5", nested: [{ serverPassword: "s3cret-6" }] }
    }
  }
} as const
const settings = Schema.decodeUnknownSync(ServerSettings)(stored)

const variables = (environment: ReadonlyArray<object>) => ({ environment })

describe("a document without its secrets", () => {
  it.each([
    ["decoded", settings],
    ["as JSON, inside a configuration", { cwd: "/", settings: stored }]
  ])("%s", (_, document) => {
    const text = JSON.stringify(withholdSecrets(document))
    expect(text).not.toContain("s3cret")
    expect(text).toContain("REGION")
  })

  it("still decodes, and tells which secrets are set", () => {
    const read = Schema.decodeUnknownSync(ServerSettings)(
      Schema.encodeSync(ServerSettings)(withholdSecrets(settings))
    )
    expect(read.providers.antigravity.apiKey).toBe(WITHHELD_SECRET)
    expect(read.providers.opencode.serverPassword).toBe("")
    expect(Object.values(read.providerInstances)[0]?.environment?.[0]).toEqual({
      name: "TOKEN",
      value: "",
      sensitive: true,
      valueRedacted: true
    })
    expect(read.automaticGitFetchInterval).toEqual(settings.automaticGitFetchInterval)
  })

  it("loses nothing but the secrets, and no stack to settings nested without end", () => {
    const plain = { a: [{ b: 1 }], c: new Date(0) }
    expect(withholdSecrets(plain)).toBe(plain)
    let deep: unknown = { apiKey: "s3cret" }
    for (let depth = 0; depth < 100_000; depth++) deep = { deep }
    expect(JSON.stringify(withholdSecrets(deep))).not.toContain("s3cret")
    expect(keepWithheldSecrets(deep, {})).toBe(deep)
  })
})

describe("a document that comes back without its secrets", () => {
  const proxy = UsageLimitSourceId.make("proxy")
  const returned = withholdSecrets(settings)

  it("keeps what is stored", () => {
    expect(keepWithheldSecrets(returned, settings)).toEqual(settings)
  })

  it("keeps a secret beside what was changed, and clears one on purpose", () => {
    const next = keepWithheldSecrets(
      {
        ...returned,
        providers: { ...returned.providers, antigravity: { ...returned.providers.antigravity, apiKey: "" } },
        usageLimitSources: {
          [proxy]: { kind: "cliproxy", url: "http://other", managementKey: WITHHELD_SECRET, enabled: false }
        }
      },
      settings
    )
    expect(next.providers.antigravity.apiKey).toBe("")
    expect(next.usageLimitSources).toEqual({
      proxy: { kind: "cliproxy", url: "http://other", managementKey: "s3cret-1", enabled: false }
    })
  })

  it.each([
    [
      "a variable declared harmless by who never saw it",
      [{ name: "A", value: "", sensitive: false, valueRedacted: true }],
      [{ name: "A", value: "x", sensitive: true }]
    ],
    [
      "variables in another order",
      [
        { name: "B", value: "", sensitive: true, valueRedacted: true },
        { name: "A", value: "", sensitive: true, valueRedacted: true }
      ],
      [
        { name: "B", value: "y", sensitive: true },
        { name: "A", value: "x", sensitive: true }
      ]
    ],
    [
      "a new value",
      [{ name: "A", value: "new", sensitive: true }],
      [{ name: "A", value: "new", sensitive: true }]
    ],
    [
      "a withheld variable that was never stored is no empty one",
      [{ name: "C", value: "", sensitive: true, valueRedacted: true }],
      [{ name: "C", value: "", sensitive: true, valueRedacted: true }]
    ]
  ])("%s", (_, sent, expected) => {
    const before = variables([
      { name: "A", value: "x", sensitive: true },
      { name: "B", value: "y", sensitive: true }
    ])
    expect(keepWithheldSecrets(variables(sent), before)).toEqual(variables(expected))
  })

  it("never takes the mark of a withheld credential for a credential", () => {
    expect(keepWithheldSecrets<object>({ apiKey: WITHHELD_SECRET }, {})).toEqual({ apiKey: "" })
  })
})
