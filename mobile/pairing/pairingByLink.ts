import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import { logFailure } from "@quarnix/shared/logFailure"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { useAtomCommand } from "../connection/useAtomCommand"
import {
  awaitedRelayPairingsAtom,
  relayPairingOf,
  relayPairingsAtom
} from "../persistence/connections/relayPairings"
import { showAlert } from "../platform/screen/alerts"
import { connectPairingUrl } from "./pairingCommands"
import { pairingErrorCopy } from "./pairingErrorCopy"
import { readPairingUrl, stripRelayPairingMetadata } from "./pairingLink"
import { preferComputer } from "./preferComputer"
import { enqueueStaleComputerPrompt } from "./staleComputerPrompts"

// The link and the error are kept when the screen closes.

/** The link that was scanned or typed last. Empty again after a successful pairing. */
const linkAtom = Atom.make("").pipe(Atom.keepAlive, Atom.withLabel("mobile:connection-pairing-url"))

/** Why the last pairing failed, in the user's words. */
const errorAtom = Atom.make<string | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:pending-connection-error")
)

const setLink = (link: string): void => appAtomRegistry.set(linkAtom, link)
const setPendingConnectionError = (error: string | null): void => appAtomRegistry.set(errorAtom, error)

/** Drops the relay from a link that lacks the computer's id on it. The computer is then paired at its own address. */
const withoutUselessRelay = (link: string): string => {
  const { did, relay } = readPairingUrl(link)
  if (relay === undefined || did !== undefined) return link
  showAlert("中继不可用", "二维码缺少电脑设备标识，已回退局域网直连。")
  return stripRelayPairingMetadata(link)
}

/** Pairs a computer by its address and a code, which a link holds. */
export const usePairingByLink = () => {
  const connect = useAtomCommand(connectPairingUrl, { reportFailure: false })

  /** Answers whether the computer was paired. Never rejects. */
  const pair = async (link: string): Promise<boolean> => {
    setLink(link)
    setPendingConnectionError(null)
    const before = appAtomRegistry.get(relayPairingsAtom)
    const result = await connect(withoutUselessRelay(link))
    if (AsyncResult.isFailure(result)) {
      const error = squashAtomCommandFailure(result)
      logFailure("[pairing] 配对失败", error)
      setPendingConnectionError(pairingErrorCopy(error))
    }
    if (!AsyncResult.isSuccess(result)) return false
    setLink("")
    if (appAtomRegistry.get(awaitedRelayPairingsAtom).has(result.value)) {
      showAlert(
        "中继不可用",
        "电脑上的梧岚还没有登录，暂时只能在同一网络里直连。登录以后，手机会自动改经中继连接。"
      )
    } else if (before?.has(result.value) && relayPairingOf(result.value) === null) {
      // Said while the lawyer is still beside the computer: elsewhere, there is no code to scan.
      showAlert(
        "现在只能在同一网络里连上",
        "这次配对用的是电脑的地址，没有经过中继。要在外面也能连上，请扫描电脑上的配对二维码。"
      )
    }
    enqueueStaleComputerPrompt(result.value)
    preferComputer(result.value)
    return true
  }
  return {
    link: useAtomValue(linkAtom),
    setLink,
    error: useAtomValue(errorAtom),
    setError: setPendingConnectionError,
    pair
  }
}
