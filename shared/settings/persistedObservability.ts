import { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { fromLenientJson } from "./lenientJson.ts"

const read = Schema.decodeUnknownOption(fromLenientJson(ServerSettings))

const filled = (address: string): string | undefined => address.trim() || undefined

/** Where a computer reports to, as its settings file says; nowhere if that cannot be read. */
export const parsePersistedServerObservabilitySettings = (
  file: string
): { readonly otlpTracesUrl: string | undefined; readonly otlpMetricsUrl: string | undefined } => {
  const observability = Option.getOrUndefined(read(file))?.observability
  return {
    otlpTracesUrl: filled(observability?.otlpTracesUrl ?? ""),
    otlpMetricsUrl: filled(observability?.otlpMetricsUrl ?? "")
  }
}
