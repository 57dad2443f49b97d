import { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import * as Schema from "effect/Schema"

const decode = Schema.decodeUnknownSync(ServerConfig)

/** The configuration of a computer that can do what the test names, and has nothing else to tell. */
export const serverConfigFixture = (
  options: {
    readonly capabilities?: Partial<ServerConfig["environment"]["capabilities"]>
    readonly label?: string
    readonly overrides?: object
  } = {}
): ServerConfig =>
  decode({
    environment: {
      environmentId: "office",
      label: options.label ?? "办公室电脑",
      platform: { os: "darwin", arch: "arm64" },
      serverVersion: "1",
      capabilities: options.capabilities ?? {}
    },
    auth: {
      policy: "remote-reachable",
      bootstrapMethods: ["one-time-token"],
      sessionMethods: ["bearer-access-token"],
      sessionCookieName: "s"
    },
    cwd: "/",
    keybindingsConfigPath: "/k",
    keybindings: [],
    issues: [],
    providers: [],
    availableEditors: [],
    observability: {
      logsDirectoryPath: "/l",
      localTracingEnabled: false,
      otlpTracesEnabled: false,
      otlpMetricsEnabled: false
    },
    settings: {},
    ...options.overrides
  })
