import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { environmentCatalog } from "./environmentCatalog"

// In a courthouse without reception, the lawyer is told that the phone has no network, and not that her computer is off.

/** The same as `useIsPhoneOffline`, for whatever happens at a press. */
export const isPhoneOffline = (): boolean =>
  appAtomRegistry.get(environmentCatalog.networkStatusValueAtom) === "offline"

export const NO_NETWORK = `${PHONE_OFFLINE}，连上网络后再试`

/** Why something that needs a connected computer can't be done now. */
export const whyAway = (): string => (isPhoneOffline() ? NO_NETWORK : "电脑暂未连接，请稍后再试")

/** When the phone will go on with what waits for a connection. */
export const whenBack = (isOffline = isPhoneOffline()): string => (isOffline ? "联网后" : "电脑上线后")

/** The computer was asked and has not answered, or the connection ended before that: it may have done it. */
export const UNCONFIRMED = {
  title: "没有收到电脑的确认",
  detail: "电脑没有回答，可能已经办好了。过一会儿如果还没有办好，请再试一次。"
}

/** Says that a list lacks what these computers have. */
export const missingUntilBack = (computers: ReadonlyArray<string>, what: string): string =>
  `${computers.join("、")} 没有连上，那里的${what}要连上后才能看到。`
