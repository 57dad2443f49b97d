import { expect, it } from "vitest"
import { importRefusal } from "./importRules.ts"

const SCREEN = "mobile/thread-list/ThreadListScreen.tsx"

it.each([
  ["contracts/threads.ts", "shared/clock.ts", /^contracts may use no other package/],
  ["sandbox/store.ts", "client-runtime/state/atoms.ts", /^sandbox may use only contracts, shared/],
  ["client-runtime/rpc/socket.ts", "sandbox/store.ts", /not sandbox\.$/],
  ["client-runtime/rpc/socket.test.ts", "sandbox/store.ts", undefined],
  ["client-runtime/rpc/socket.ts", "mobile/platform/network.ts", /not mobile\.$/],
  ["mobile/feed/FeedScreen.tsx", "client-runtime/state/atoms.ts", undefined],
  ["mobile/cases/CasesTab.tsx", SCREEN, /^Only mobile\/shell knows the screens of mobile\/thread-list/],
  ["mobile/cases/CasesTab.tsx", "mobile/thread-list/ThreadRow.tsx", undefined],
  ["mobile/feed/FeedScreen.tsx", "mobile/thread-list/ThreadRow.tsx", /^mobile\/feed stands below/],
  ["mobile/feed/feed.test.ts", "mobile/thread-list/ThreadRow.tsx", undefined],
  ["mobile/new-feature/feature.ts", "mobile/theme/ListRow.tsx", /^docs\/ways\.md does not say/],
  ["mobile/cases/CasesTab.tsx", "mobile/new-feature/rules.ts", /^docs\/ways\.md .* mobile\/new-feature/],
  ["mobile/theme/ListRow.tsx", SCREEN, /^Only mobile\/shell knows/],
  ["mobile/theme/ListRow.tsx", "scripts/limits.ts", /^Only tests may use scripts/],
  ["mobile/theme/rows.bench.ts", "scripts/limits.ts", undefined],
  [
    "mobile/persistence/preferences/preferences.ts",
    "mobile/theme/appearance/fontScale.ts",
    /^mobile\/persistence stands below/
  ],
  ["mobile/theme/appearance/Look.tsx", "mobile/persistence/preferences/preferences.ts", undefined],
  ["mobile/account/AccountGate.tsx", "mobile/start/firstPicture.ts", /stands below/],
  ["mobile/pairing/feature.ts", "mobile/shell/features.ts", /stands below/],
  ["mobile/feed/FeedScreen.tsx", "mobile/theme/EmptyScreen.tsx", undefined],
  ["mobile/thread-list/routes.ts", SCREEN, undefined],
  ["mobile/shell/screens.ts", SCREEN, undefined],
  ["mobile/RootApp.tsx", SCREEN, undefined],
  ["shared/clock.ts", "node:path", /^shared runs on the phone/],
  ["shared/clock.test.ts", "node:path", undefined],
  ["sandbox/store.ts", "node:sqlite", undefined],
  ["sandbox/store.ts", "effect", /by module/],
  ["mobile/feed/FeedScreen.tsx", "expo-haptics", /^Only mobile\/platform uses expo-haptics/],
  ["mobile/platform/haptics.ts", "expo-haptics", undefined]
])("%s → %s", (from, to, refusal) => {
  const answer = importRefusal({ from, to, names: [] })
  if (refusal === undefined) expect(answer).toBeUndefined()
  else expect(answer).toMatch(refusal)
})

it("lets features use the views of react-native, not its device", () => {
  const refusal = (...names: ReadonlyArray<string>) =>
    importRefusal({ from: "mobile/feed/FeedScreen.tsx", to: "react-native", names })
  expect(refusal("View", "Text")).toBeUndefined()
  expect(refusal("View", "Alert")).toMatch(/uses Alert of react-native/)
})
