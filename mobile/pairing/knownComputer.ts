import { connectionCatalogDisplayUrl } from "@quarnix/client-runtime/connection/presentation"
import type { ConnectionCatalogEntry } from "@quarnix/client-runtime/connection/registrations"
import { isRelayOnlyBackendOrigin } from "@quarnix/client-runtime/relay/relayPairing"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Data from "effect/Data"
import * as Effect from "effect/Effect"
import { fullComputerName } from "../connection/computers/environments"
import { pairingFailureMessage } from "../connection/relay/relayTexts"
import { relayPairingOf } from "../persistence/connections/relayPairings"
import { showAlert } from "../platform/screen/alerts"

// Any computer can say that it is one the phone knows already. It would take that one's place, and get what waits for it.

/** How a computer is reached. Null for a way on which it is not. */
interface Reached {
  readonly address: string | null
  /** With which it answers over the relay. */
  readonly publicKey: string | null
}

/** Where nothing else speaks for it, a computer is known by its address. */
const isSurelySame = (known: Reached, now: Reached): boolean => {
  if (now.address === null) return now.publicKey === known.publicKey
  return (
    now.address === known.address &&
    (now.publicKey === null || known.publicKey === null || now.publicKey === known.publicKey)
  )
}

export class UnprovenComputerError extends Data.TaggedError("UnprovenComputerError")<{
  readonly reason: "another_computer" | "code_needed"
}> {
  override get message() {
    return pairingFailureMessage(this.reason)
  }
}

/** Null for a computer that is reached over the relay alone. */
export const addressOf = (known: ConnectionCatalogEntry): string | null => {
  const address = connectionCatalogDisplayUrl(known)
  return address === null || isRelayOnlyBackendOrigin(address) ? null : address
}

const askWhetherSame = (name: string) =>
  new Promise<boolean>((resolve) =>
    showAlert(
      "是同一台电脑吗？",
      `这台电脑自称是已连接的“${name}”，连接方式却和以前不同。如果不是同一台，发给“${name}”的消息会落到它那里。`,
      [
        { text: "取消", style: "cancel", onPress: () => resolve(false) },
        { text: "是同一台", onPress: () => resolve(true) }
      ]
    )
  )

/**
 * Lets a computer take the place of the known one whose id it names, if it is that one or the user says so. She is not
 * asked about one from the account's list, whose key only the relay vouches for: she would say yes to the relay.
 */
export const proveSame = Effect.fnUntraced(function* (
  environmentId: EnvironmentId,
  known: ConnectionCatalogEntry | undefined,
  now: Reached & { readonly isListed: boolean }
) {
  if (known === undefined) return
  const publicKey = relayPairingOf(environmentId)?.publicKey ?? null
  if (isSurelySame({ address: addressOf(known), publicKey }, now)) return
  if (now.isListed) return yield* new UnprovenComputerError({ reason: "code_needed" })
  const name = fullComputerName(environmentId)
  if (!(yield* Effect.promise(() => askWhetherSame(name)))) {
    return yield* new UnprovenComputerError({ reason: "another_computer" })
  }
})
