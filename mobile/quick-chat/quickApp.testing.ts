import { vi } from "vitest"
import type { TestAi } from "../../sandbox/ai/ai.testing.ts"
import { diskDatabasesIn } from "../platform/storage/databases/diskDatabases.testing"

/** A new process of the app, signed in. What lies in its databases is still there. */
export const startQuickApp = async (ai: TestAi, phone?: string) => {
  for (const method of ["info", "warn", "log"] as const) vi.spyOn(console, method).mockReturnValue()
  vi.resetModules()
  const { openDatabase, renameDatabase, replaceDatabase } = diskDatabasesIn(ai.data)
  vi.doMock("../platform/device/serviceOrigin", () => ({ serviceOrigin: ai.origin }))
  vi.doMock("../platform/storage/databases/database", () => ({ openDatabase }))
  vi.doMock("../platform/storage/databases/renameDatabase", () => ({ renameDatabase }))
  vi.doMock("../platform/storage/databases/replaceDatabase", () => ({ replaceDatabase }))
  const app = {
    ...(await import("@quarnix/client-runtime/state/appAtomRegistry")),
    ...(await import("../account/accountSession")),
    ...(await import("../account/signingIn")),
    ...(await import("../outbox/drafts/composerDrafts")),
    ...(await import("../platform/device/appState.testing")),
    ...(await import("../platform/storage/files/files")),
    ...(await import("./attachments/quickAttachments")),
    ...(await import("./cells/quickChatAtoms")),
    ...(await import("./cells/quickChatModels")),
    ...(await import("./composer/questionsOnTheirWay")),
    ...(await import("./service/exportQuickDocument")),
    ...(await import("./service/listModels")),
    ...(await import("./store/emptyConversation.testing")),
    ...(await import("./store/quickChatDatabase")),
    ...(await import("./store/quickConversations")),
    ...(await import("./store/quickTitleChanges")),
    ...(await import("./store/sync/remoteChanges")),
    ...(await import("./store/sync/syncClosures")),
    ...(await import("./store/sync/syncOutbox")),
    ...(await import("./store/sync/syncPending")),
    ...(await import("./store/sync/syncRecipients")),
    ...(await import("./tools/quickToolExecutor")),
    ...(await import("./turns/askQuickly")),
    ...(await import("./turns/runQuickTurn")),
    ...(await import("./turns/syncRequester")),
    ...(await import("./turns/turnUpdates"))
  }
  await app.signIn(ai.signIn(phone))
  return app
}

export type QuickApp = Awaited<ReturnType<typeof startQuickApp>>
