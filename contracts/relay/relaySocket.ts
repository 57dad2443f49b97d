// What phone, relay and computer say to each other in the clear. Once a session is ready, only the relay's own
// business is: everything else travels in sealed frames.

/** Where phones find the relay, below its own address. */
export const RELAY_PATH = "/v1/relay"

/** Browsers send no headers with a socket. There the account's token comes as a second protocol, beside this one. */
export const RELAY_PROTOCOL = "veskora-relay"
export const BEARER_PROTOCOL_PREFIX = "bearer."

/** All bytes in base64url. */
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

/** With a reason that says why the relay ended the connection. */
export const RELAY_ENDED = 4001
/** The computer cannot be reached, or belongs to another account. */
export const DEVICE_NOT_ONLINE = 4404
