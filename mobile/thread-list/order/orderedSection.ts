import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import * as Atom from "effect/reactivity/Atom"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { queuedThreadKeysAtom } from "../../outbox/queue/threadOutboxManager"
import { perhapsCapableComputersAtom } from "../actions/threadCapabilities"
import { getThreadListV2OrderedSection, type ShelfRules } from "../sections/threadSections"
import type { OrderedSection } from "./threadMoves"

/** What decides which conversations are snoozed or settled, apart from the time. */
export const shelfRulesAtom = Atom.make((get): Omit<ShelfRules, "now"> => ({
  settlementEnvironmentIds: get(perhapsCapableComputersAtom("threadSettlement")),
  snoozeEnvironmentIds: get(perhapsCapableComputersAtom("threadSnooze")),
  queuedThreadKeys: get(queuedThreadKeysAtom)
})).pipe(Atom.withLabel("mobile:shelf-rules"))

/** A whole section as it is now. */
export const orderedSection = (section: OrderedSection): ReadonlyArray<ScopedThreadShell> =>
  getThreadListV2OrderedSection({
    ...appAtomRegistry.get(shelfRulesAtom),
    threads: appAtomRegistry.get(environmentThreadShells.threadShellsAtom),
    section,
    now: new Date().toISOString()
  })
