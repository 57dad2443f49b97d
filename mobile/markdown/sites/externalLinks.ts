import * as Data from "effect/Data"
import { links } from "../../platform/exchange/links"

export type ExternalUrlTarget =
  | "file-preview"
  | "markdown-link"
  | "pull-request"
  | "provider-auth"
  | "web-result"

class ExternalUrlOpenError extends Data.TaggedError("ExternalUrlOpenError")<{
  readonly target: ExternalUrlTarget
  readonly scheme: string
  readonly host?: string
  readonly cause: unknown
}> {
  override get message() {
    return `Failed to open ${this.target} URL with the ${this.scheme} scheme.`
  }
}

/** All that the log may learn of an address: its path may name a case. */
const externalUrlMetadata = (text: string): { readonly scheme: string; readonly host?: string } => {
  if (!URL.canParse(text))
    return { scheme: /^([a-z][a-z\d+.-]*):/i.exec(text)?.[1]!.toLowerCase() ?? "unknown" }
  const { hostname, protocol } = new URL(text)
  return { scheme: protocol.slice(0, -1), ...(hostname !== "" && { host: hostname }) }
}

/** Hands a link to the system, and tells whether it took it. Never rejects. */
export const tryOpenExternalUrl = async (url: string, target: ExternalUrlTarget): Promise<boolean> => {
  try {
    await links.open(url)
    return true
  } catch (cause) {
    const error = new ExternalUrlOpenError({ target, ...externalUrlMetadata(url), cause })
    const { _tag, host, scheme, stack } = error
    console.error(error.message, { _tag, target, scheme, host, stack })
    return false
  }
}
