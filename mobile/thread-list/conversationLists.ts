import type { ScopedProject, ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"

export interface ConversationLists {
  readonly threads: ReadonlyArray<ScopedThreadShell>
  readonly projects: ReadonlyArray<ScopedProject>
}
