import type { Headers } from "effect/http/Headers"

/** Empty where none is sent. Nobody is given an empty one. */
export const bearerToken = (headers: Headers): string =>
  /^Bearer (.+)$/i.exec(headers["authorization"] ?? "")?.[1] ?? ""
