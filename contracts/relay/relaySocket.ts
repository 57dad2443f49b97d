// The messages between phone, relay and computer that are not sealed. Once a session is ready, these are only the
// relay's own notices.

/** Where phones find the relay, below its own address. */
export const RELAY_PATH = "/v1/relay"

/** Browsers send no headers with a socket. There the account's token comes as a second protocol, beside this one. */
export const RELAY_PROTOCOL = "veskora-relay"
export const BEARER_PROTOCOL_PREFIX = "bearer."

/** Any message that is not sealed. Keys and random bytes are in base64url. */
export type RelaySocketMessage =
  | { readonly type: "mobile_hello"; readonly device_id: string }
  | { readonly type: "session_offer"; readonly sessionId: string; readonly desktopRandom: string }
  | {
      readonly type: "session_accept"
      readonly sessionId: string
      readonly phonePublicKey: string
      readonly phoneRandom: string
    }
  | { readonly type: "session_ready"; readonly sessionId: string }
  | { readonly type: "heartbeat" }
  | { readonly type: "pong" }
  /** The relay is about to drop the phone. */
  | { readonly type: "relay_disconnect"; readonly reason: string }

/** The relay ended the connection. The reason that comes with the code says why. */
export const RELAY_ENDED = 4001
/** The computer cannot be reached, or belongs to another account. */
export const DEVICE_NOT_ONLINE = 4404
