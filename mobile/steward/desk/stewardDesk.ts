import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { VeskoraAssistantArtifact } from "@quarnix/contracts/product/assistantSnapshot"
import * as Atom from "effect/reactivity/Atom"
import type { ComposerEditorHandle } from "../../composer/editor/ComposerEditor"
import type { ConversationScrollRef } from "../../theme/views/conversation/conversationScrollProps"

export type StewardTab = "chat" | "today" | "tasks" | "library"

interface DeskView {
  readonly tab: StewardTab
  /** The only case that the conversation is about. Null: all cases. */
  readonly project: { readonly id: string; readonly title: string } | null
  /** The case about which the lawyer was writing when she opened another page. */
  readonly begunFor: DeskView["project"]
  readonly sheet: "center" | "prompts" | null
  /** The document that is being read. */
  readonly artifact: VeskoraAssistantArtifact | null
  /** The long messages that are shown whole. */
  readonly expandedIds: ReadonlySet<string>
  readonly showsSnoozed: boolean
  /** The card for which a case is being chosen among all. */
  readonly pickingFor: string | null
  /** The card into which an answer is being written. */
  readonly focusedCardId: string | null
  /**
   * True if the keyboard was closed while a field had the focus. Android leaves the focus there, but nothing is being written.
   */
  readonly isKeyboardPutAway: boolean
  /** The height of the composer, with everything above its field, such as attachments. */
  readonly composerHeight: number
}

/**
 * The state of one steward's screen. The desk itself never changes: each part of the screen reads what it needs from `viewAtom`,
 * and a press changes that.
 */
export interface StewardDesk {
  /** The steward's computer. */
  readonly environmentId: string
  readonly viewAtom: Atom.Writable<DeskView>
  /** Leads to a case of that computer. */
  readonly openCase: (projectId: string) => void
  /** The mounted views: the conversation's list, and the message field. */
  readonly parts: { list: ConversationScrollRef | null; field: ComposerEditorHandle | null }
  /** The card whose answer field has the focus right now. `focusedCardId` follows a moment later. */
  readonly focus: { cardId: string | null }
}

export const openDesk = (
  environmentId: string,
  openCase: StewardDesk["openCase"],
  { project = null, tab = "chat" }: Partial<Pick<DeskView, "project" | "tab">> = {}
): StewardDesk => ({
  environmentId,
  openCase,
  viewAtom: Atom.make<DeskView>({
    tab,
    project,
    begunFor: null,
    sheet: null,
    artifact: null,
    expandedIds: new Set<string>(),
    showsSnoozed: false,
    pickingFor: null,
    focusedCardId: null,
    isKeyboardPutAway: false,
    composerHeight: 0
  }).pipe(Atom.withLabel("mobile:steward-desk")),
  parts: { list: null, field: null },
  focus: { cardId: null }
})

export const useDesk = <Name extends keyof DeskView>({ viewAtom }: StewardDesk, name: Name): DeskView[Name] =>
  useAtomValue(viewAtom, (view) => view[name])

export const viewOfDesk = ({ viewAtom }: StewardDesk): DeskView => appAtomRegistry.get(viewAtom)

export const changeDesk = (desk: StewardDesk, change: Partial<DeskView>): void =>
  appAtomRegistry.set(desk.viewAtom, { ...viewOfDesk(desk), ...change })

/** To be called in the `ref` of the conversation's list. */
export const holdList = ({ parts }: StewardDesk, list: ConversationScrollRef | null): void => {
  parts.list = list
}

/** To be called in the `ref` of the message field. */
export const holdField = ({ parts }: StewardDesk, field: ComposerEditorHandle | null): void => {
  parts.field = field
}
