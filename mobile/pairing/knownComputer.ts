import { ConnectionCredentialStore } from "@quarnix/client-runtime/connection/credentialStore"
import { connectionCatalogDisplayUrl } from "@quarnix/client-runtime/connection/presentation"
import type { ConnectionCatalogEntry } from "@quarnix/client-runtime/connection/registrations"
import { isRelayOnlyBackendOrigin } from "@quarnix/client-runtime/relay/relayPairing"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Data from "effect/Data"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import { fullComputerName } from "../connection/computers/environments"
import { pairingFailureMessage } from "../connection/relay/relayTexts"
import { relayPairingOf } from "../persistence/connections/relayPairings"
import { showAlert } from "../platform/screen/alerts"

// Any computer can claim to be one that the phone already knows. It would replace that one, and get the messages for it.

/** How a computer is reached. Null for a way on which it is not. */
interface Reached {
  readonly address: string | null
  /** The key with which the computer answers over the relay. */
  readonly publicKey: string | null
}

/** Whether the address is the same, and the key if both are known. Without an address, the key alone has to be the same. */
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

/** The address of a known computer. Null for one that is reached over the relay alone. */
export const addressOf = (known: ConnectionCatalogEntry): string | null => {
  const address = connectionCatalogDisplayUrl(known)
  return address === null || isRelayOnlyBackendOrigin(address) ? null : address
}

const askWhetherSame = (name: string) =>
  new Promise<boolean>((resolve) =>
    showAlert(
      "是同一台电脑吗？",
      `这台电脑自称是已连接的“${name}”，连接方式却和以前不同。如果是新电脑，资料从旧的那台拷来，也选“是同一台”，以后就连新的。如果是别的电脑，发给“${name}”的消息会落到它那里。`,
      [
        { text: "取消", style: "cancel", onPress: () => resolve(false) },
        { text: "是同一台", onPress: () => resolve(true) }
      ]
    )
  )

/** Whether the phone has only heard of a computer, by the list that came with the files of the lawyer's old phone. */
const isNewHere = Effect.fnUntraced(function* ({ target }: ConnectionCatalogEntry) {
  if (target._tag !== "BearerConnectionTarget") return false
  return Option.isNone(yield* (yield* ConnectionCredentialStore).get(target.connectionId))
})

/**
 * Lets a computer take the place of the known one whose id it names, if it is that one or the user says so. One from the
 * account's list is refused without asking: only the relay vouches for its key, so the user cannot know what she confirms.
 */
export const proveSame = Effect.fnUntraced(function* (
  environmentId: EnvironmentId,
  known: ConnectionCatalogEntry | undefined,
  now: Reached & { readonly isListed: boolean }
) {
  if (known === undefined) return
  const publicKey = relayPairingOf(environmentId)?.publicKey ?? null
  // If only the phone's list of computers was damaged, the key still tells them apart.
  if (publicKey === null && (yield* isNewHere(known))) return
  if (isSurelySame({ address: addressOf(known), publicKey }, now)) return
  if (now.isListed) return yield* new UnprovenComputerError({ reason: "code_needed" })
  const name = fullComputerName(environmentId)
  if (!(yield* Effect.promise(() => askWhetherSame(name)))) {
    return yield* new UnprovenComputerError({ reason: "another_computer" })
  }
})
