import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"
import { expect, it } from "vitest"
import { providerInstanceInitials, providerInstanceLook } from "./providerInstance"

const agent = (driver: string, instanceId = driver, given: object = {}) =>
  ({ driver, instanceId, ...given }) as ServerProvider

it.each([
  ["its driver's name", agent("claudeAgent"), "Claude"],
  [
    "what its id says",
    agent("claudeAgent", "claudeAgent_work", { displayName: "Claude" }),
    "Claude Agent Work"
  ],
  ["the user's own name", agent("codex", "codex", { displayName: " 起草 " }), "起草"],
  ["an id that nobody knows", agent("own-gateway"), "Own Gateway"]
])("an agent is called by %s", (_, provider, name) => {
  expect(providerInstanceLook(provider, []).displayName).toBe(name)
})

it.each([
  ["Claude Agent", "CA"],
  ["laptop", "LA"],
  ["my_team-2", "MT"],
  ["起草助手", "起草"],
  ["𠮷野", "𠮷野"],
  [" ", ""]
])("%j has the initials %j", (name, initials) => {
  expect(providerInstanceInitials(name)).toBe(initials)
})

it.each([
  ["the only one of its kind", agent("codex"), [agent("claudeAgent")], false, undefined],
  ["one of two", agent("codex"), [agent("codex", "codex_2")], true, undefined],
  ["one with a colour", agent("codex", "codex", { accentColor: " #1A2b3C " }), [], true, "#1A2b3C"],
  ["one with what is no colour", agent("codex", "codex", { accentColor: "#abc" }), [], false, undefined]
])("%s: badge", (_, provider, others, showBadge, accentColor) => {
  expect(providerInstanceLook(provider, [provider, ...others])).toMatchObject({ showBadge, accentColor })
})
