import { isFilled } from "@quarnix/shared/jsonFields"
import * as Effect from "effect/Effect"
import * as HttpClient from "effect/http/HttpClient"
import * as HttpClientRequest from "effect/http/HttpClientRequest"
import * as HttpClientResponse from "effect/http/HttpClientResponse"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { notifyAccountAuthFailure } from "../../account/accountClient"
import { getDeviceToken } from "../../account/accountSession"
import { normalizeComputerName } from "../../connection/computers/computerNames"
import { PRODUCT_RELAY_URL } from "../../connection/relay/productRelay"

/** A computer that is online and signed in to the user's account. */
export interface AccountDesktop {
  /** The computer's id on the relay. */
  readonly deviceId: string
  readonly label: string
  /** The computer's X25519 key, in base64url. */
  readonly publicKey: string
  readonly platform: string
  readonly connectedAt: string
  /** True while another phone is being paired with the computer. */
  readonly busy: boolean
  readonly relayUrl: string
}

/** The list only saves scanning a code, so it is not worth a longer wait. */
const TIMEOUT_MS = 8_000

const Listing = Schema.Struct({ desktops: Schema.Array(Schema.Unknown) })

const Desktop = Schema.Struct({
  device_id: Schema.String.check(Schema.isPattern(/^[\w-]{1,128}$/)),
  public_key: Schema.String.check(Schema.isPattern(/^[\w-]{43}$/)),
  label: Schema.optionalKey(Schema.Unknown),
  platform: Schema.optionalKey(Schema.Unknown),
  connected_at: Schema.optionalKey(Schema.Unknown),
  busy: Schema.optionalKey(Schema.Unknown)
})

const textOr = (value: unknown, otherwise: string) => (isFilled(value) ? value : otherwise)

const readDesktop = (entry: unknown): ReadonlyArray<AccountDesktop> =>
  Option.match(Schema.decodeUnknownOption(Desktop)(entry), {
    onNone: () => [],
    onSome: (desktop) => [
      {
        deviceId: desktop.device_id,
        label: textOr(desktop.label, "我的电脑"),
        publicKey: desktop.public_key,
        platform: textOr(desktop.platform, ""),
        connectedAt: textOr(desktop.connected_at, ""),
        busy: desktop.busy === true,
        relayUrl: PRODUCT_RELAY_URL
      }
    ]
  })

/** The computers that can be paired without a code. Never fails: whatever goes wrong, there are just none. */
export const discoverAccountDesktops = Effect.gen(function* () {
  const token = getDeviceToken()
  if (token === null || PRODUCT_RELAY_URL === "") return []
  const response = yield* HttpClientRequest.get(`${PRODUCT_RELAY_URL.replace(/^ws/, "http")}/desktops`).pipe(
    HttpClientRequest.bearerToken(token),
    HttpClient.execute
  )
  if (response.status === 401) notifyAccountAuthFailure("登录已过期，请重新登录。", token)
  if (response.status < 200 || response.status > 299) return []
  const { desktops } = yield* HttpClientResponse.schemaBodyJson(Listing)(response)
  // Another account may have signed in meanwhile.
  return getDeviceToken() === token ? desktops.flatMap(readDesktop) : []
}).pipe(
  Effect.timeout(TIMEOUT_MS),
  Effect.orElseSucceed((): ReadonlyArray<AccountDesktop> => []),
  Effect.withSpan("mobile.pairing.discoverAccountDesktops")
)

/** A computer to which the phone is connected, or will be in a moment. */
export interface ConnectedComputer {
  /** What the computer calls itself. */
  readonly label: string
  /** The computer's id on the relay. Null if it was paired at its own address and has never told its id. */
  readonly deviceId: string | null
}

/**
 * The computers of the list that are not connected yet. A connected one without a `deviceId` is recognized by its name, but
 * not if the list has more computers of that name: the new one would never be offered.
 */
export const withoutConnected = <Desktop extends Pick<AccountDesktop, "deviceId" | "label">>(
  desktops: ReadonlyArray<Desktop>,
  connected: ReadonlyArray<ConnectedComputer>
): ReadonlyArray<Desktop> => {
  const byName = (computers: ReadonlyArray<{ readonly label: string }>) =>
    Map.groupBy(computers, ({ label }) => normalizeComputerName(label))
  const others = desktops.filter(
    (desktop) => !connected.some(({ deviceId }) => deviceId === desktop.deviceId)
  )
  const listed = byName(others)
  const known = byName(connected.filter(({ deviceId }) => deviceId === null))
  return others.filter(({ label }) => {
    const name = normalizeComputerName(label)
    return listed.get(name)!.length > (known.get(name)?.length ?? 0)
  })
}
