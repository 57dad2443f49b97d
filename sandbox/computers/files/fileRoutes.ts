import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import { statSync } from "node:fs"
import type { Computer } from "../computer.ts"
import { ExpectedUpload, ServedFile } from "./assets.ts"
import type { SignedAddresses } from "./signedAddresses.ts"

/** The bytes that a "Range" header asks for; undefined where all are meant, null where there are none of them. */
const byteRange = (
  header: string | undefined,
  size: number
): { readonly start: number; readonly end: number } | null | undefined => {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? "") ?? []
  if (first === undefined || last === undefined || first + last === "") return undefined
  const start = first === "" ? Math.max(size - Number(last), 0) : Number(first)
  const end = first === "" || last === "" ? size - 1 : Math.min(Number(last), size - 1)
  return start > end ? null : { start, end }
}

const notFound = HttpServerResponse.empty({ status: 404 })

/** A page out of a case's folder must not act in the name of this server. */
const isPage = (mimeType: string) => mimeType === "text/html" || mimeType === "image/svg+xml"

const segment = Effect.map(HttpRouter.params, (params) => params["address"] ?? "")

const asset = (addresses: SignedAddresses) =>
  Effect.gen(function* () {
    const served = addresses.read("asset", ServedFile, yield* segment)
    const stats = served && statSync(served.file, { throwIfNoEntry: false })
    if (served === undefined || stats === undefined) return notFound
    const { headers } = yield* HttpServerRequest.HttpServerRequest
    const range = byteRange(headers["range"], stats.size)
    if (range === null) {
      return HttpServerResponse.empty({ status: 416, headers: { "content-range": `bytes */${stats.size}` } })
    }
    return yield* HttpServerResponse.file(served.file, {
      status: range === undefined ? 200 : 206,
      contentType: served.mimeType,
      ...(range === undefined ? {} : { offset: range.start, bytesToRead: range.end - range.start + 1 }),
      headers: {
        "accept-ranges": "bytes",
        "cache-control": "private, max-age=3600",
        "content-disposition": `${served.download ? "attachment" : "inline"}; filename*=UTF-8''${encodeURIComponent(served.name)}`,
        "cross-origin-resource-policy": "cross-origin",
        "x-content-type-options": "nosniff",
        ...(isPage(served.mimeType) ? { "content-security-policy": "sandbox" } : {}),
        ...(range === undefined ? {} : { "content-range": `bytes ${range.start}-${range.end}/${stats.size}` })
      }
    })
  })

const upload = ({ attachments }: Computer, addresses: SignedAddresses) =>
  Effect.gen(function* () {
    const expected = addresses.read("upload", ExpectedUpload, yield* segment)
    if (expected === undefined) return notFound
    const request = yield* HttpServerRequest.HttpServerRequest
    // Refused before a byte is read, where the client says how many there are.
    if (Number(request.headers["content-length"] ?? expected.sizeBytes) !== expected.sizeBytes) {
      return HttpServerResponse.empty({ status: 400 })
    }
    const bytes = new Uint8Array(yield* request.arrayBuffer)
    if (bytes.length !== expected.sizeBytes) return HttpServerResponse.empty({ status: 400 })
    attachments.store(expected, bytes, expected.id)
    return HttpServerResponse.empty()
  })

/** Files for whoever holds their address, and a place to send attachments to. */
export const fileRoutes = (computer: Computer, addresses: SignedAddresses) => [
  HttpRouter.route("GET", "/assets/:address", asset(addresses)),
  HttpRouter.route("POST", "/uploads/:address", upload(computer, addresses))
]
