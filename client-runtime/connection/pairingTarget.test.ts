import { describe, expect, it } from "vitest"
import {
  resolveRemotePairingTarget,
  type RemotePairingInput,
  setPairingTokenOnUrl,
  stripPairingTokenFromUrl
} from "./pairingTarget.ts"

const outcome = (input: RemotePairingInput) => {
  try {
    const { credential, httpBaseUrl, wsBaseUrl } = resolveRemotePairingTarget(input)
    return `${credential} ${httpBaseUrl} ${wsBaseUrl}`
  } catch (error) {
    const { _tag, host, protocol } = error as { _tag: string; host?: string; protocol?: string }
    return [_tag, host ?? protocol].filter(Boolean).join(" ")
  }
}

describe("a pairing leads to", () => {
  it.each<[RemotePairingInput, string]>([
    [
      { pairingUrl: " ", host: " //office:8443/a?b#c ", pairingCode: " 12 " },
      "12 https://office:8443/ wss://office:8443/"
    ],
    [{ host: "http://192.168.1.2:80", pairingCode: "1" }, "1 http://192.168.1.2/ ws://192.168.1.2/"],
    [{ host: "office:8443" }, "RemotePairingCodeMissingError office:8443"],
    [{ pairingCode: "1" }, "RemoteBackendUrlMissingError"],
    [{ host: "ftp://office", pairingCode: "1" }, "RemoteBackendUrlInvalidError ftp:"],
    [{ host: "not a host", pairingCode: "1" }, "RemoteBackendUrlInvalidError"],
    [{ pairingUrl: "wss://office/x?token=q#token=f" }, "f https://office/ wss://office/"],
    [{ pairingUrl: "http://office:1/?token=q#token=" }, "q http://office:1/ ws://office:1/"],
    [{ pairingUrl: "https://page/pair?host=office:2#token=t" }, "t https://office:2/ wss://office:2/"],
    [{ pairingUrl: "https://page/pair?host=office:2" }, "RemotePairingTokenMissingError page"],
    [{ pairingUrl: "veskora://pair?host=office#token=t" }, "RemotePairingUrlInvalidError veskora:"]
  ])("%j: %s", (input, expected) => {
    expect(outcome(input)).toBe(expected)
  })
})

it("takes the token out of a link, and nothing else", () => {
  const link = new URL("https://h/p?token=a&x=1#token=b&y=2")
  expect(stripPairingTokenFromUrl(link).toString()).toBe("https://h/p?x=1#y=2")
  expect(stripPairingTokenFromUrl(new URL("https://h/?token=a#token=b")).toString()).toBe("https://h/")
  expect(setPairingTokenOnUrl(link, "n w").toString()).toBe("https://h/p?x=1#token=n+w")
})
