import * as DateTime from "effect/DateTime"
import * as Schema from "effect/Schema"
import { expect, it } from "vitest"
import { ClientActivityReportInput, HostPowerSnapshot } from "./backgroundActivity.ts"

const report = {
  clientId: "mobile-1",
  clientKind: "mobile",
  visible: true,
  focused: true,
  recentlyInteracted: true,
  scopes: [{ type: "provider-status" }, { type: "thread", threadId: "t" }],
  observedAt: "2026-03-01T08:00:00.000Z"
}

it("carries the time of a report as text and brings it back", () => {
  const read = Schema.decodeUnknownSync(ClientActivityReportInput)(report)
  expect(DateTime.toEpochMillis(read.observedAt)).toBe(Date.UTC(2026, 2, 1, 8))
  expect(Schema.encodeSync(ClientActivityReportInput)(read)).toEqual(report)
})

it.each([
  ["a time that is none", ClientActivityReportInput, { ...report, observedAt: "yesterday" }],
  ["a scope of a newer client", ClientActivityReportInput, { ...report, scopes: [{ type: "weather" }] }],
  [
    "a yes that is no text",
    HostPowerSnapshot,
    {
      source: "unknown",
      idle: true,
      idleSeconds: null,
      locked: "unknown",
      suspended: false,
      onBattery: "unknown",
      lowPowerMode: "unknown",
      thermalState: "unknown",
      stale: false,
      updatedAt: report.observedAt
    }
  ]
] as const)("refuses %s", (_, schema, value) => {
  expect(Schema.decodeUnknownOption(schema as Schema.ConstraintDecoder<unknown>)(value)._tag).toBe("None")
})
