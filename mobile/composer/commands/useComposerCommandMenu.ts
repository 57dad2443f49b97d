import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"
import { useEffect, useState } from "react"
import { carriedSelection } from "../editor/changedPart"
import type { TextSelection } from "../editor/nativeEvents"
import {
  type ComposerCommandItem,
  composerCommandItems,
  resolveComposerCommandSelection
} from "./commandItems"
import { detectComposerTrigger } from "./composerTrigger"
import { resolveProviderSkillsForCwd } from "./providerSkills"
import { useComposerPathSearch } from "./useComposerPathSearch"
import { askForWorkspaceSkills } from "./workspaceSkills"

interface ComposerCommandMenuOptions {
  readonly draftMessage: string
  /** Names the draft. When it changes, the caret begins at the end of the new text. */
  readonly ownerKey: string
  readonly environmentId: EnvironmentId | null
  readonly projectCwd: string | null
  /** The agent that the chosen model belongs to. */
  readonly selectedProviderStatus: Pick<
    ServerProvider,
    "instanceId" | "skills" | "slashCommands" | "workspaceSnapshots"
  > | null
  readonly hasCompactableConversation: boolean
  readonly enabled?: boolean
  readonly onChangeDraftMessage: (text: string) => void
}

const caretAt = (position: number): TextSelection => ({ start: position, end: position })

interface MenuState {
  readonly ownerKey: string
  /** The last selection, and the text in which it stood. If the text is changed from outside, the selection moves along. */
  readonly selection: TextSelection
  readonly text: string
  /** The text at which the menu was put away. The next letter brings it back. */
  readonly dismissedAt: string | null
}

type TypedText = Required<Pick<ComposerCommandMenuOptions, "draftMessage" | "enabled" | "ownerKey">>

/** Where the caret stands, and what was typed before it to open the menu. */
const useTrigger = ({ draftMessage, enabled, ownerKey }: TypedText) => {
  const opened = () => ({
    ownerKey,
    selection: caretAt(draftMessage.length),
    text: draftMessage,
    dismissedAt: null
  })
  const [state, setState] = useState<MenuState>(opened)
  if (state.ownerKey !== ownerKey) setState(opened())

  const selection = carriedSelection(state.text, draftMessage, state.selection)
  // The selection moves along with each text in turn. Otherwise, a message that is sent and comes back would have its caret where
  // it was before, and not at its end.
  if (state.ownerKey === ownerKey && state.text !== draftMessage)
    setState({ ...state, selection, text: draftMessage })
  const isShown = enabled && selection.start === selection.end && state.dismissedAt !== draftMessage
  return {
    selection,
    trigger: isShown ? detectComposerTrigger(draftMessage, selection.end) : null,
    select: (next: TextSelection, text: string) =>
      setState((before) => ({ ...before, selection: next, text, dismissedAt: null })),
    dismiss: () => setState((before) => ({ ...before, dismissedAt: draftMessage }))
  }
}

/** What "/", "$" and "@" before the caret offer. */
export const useComposerCommandMenu = ({
  draftMessage,
  ownerKey,
  environmentId,
  projectCwd,
  selectedProviderStatus,
  hasCompactableConversation,
  enabled = true,
  onChangeDraftMessage
}: ComposerCommandMenuOptions) => {
  const { dismiss, select, selection, trigger } = useTrigger({ draftMessage, enabled, ownerKey })
  const isPath = trigger?.kind === "path"
  const search = useComposerPathSearch({
    environmentId,
    cwd: isPath ? projectCwd : null,
    query: isPath ? trigger.query : null
  })
  useEffect(() => {
    if (enabled) void askForWorkspaceSkills(environmentId, selectedProviderStatus, projectCwd)
  }, [enabled, environmentId, selectedProviderStatus, projectCwd])

  const skills = resolveProviderSkillsForCwd(selectedProviderStatus, projectCwd)
  return {
    selection,
    onSelectionChange: (next: TextSelection, text: string) => {
      select(next, text)
      // A computer that did not know the case's skills before may know them by now.
      if (enabled) void askForWorkspaceSkills(environmentId, selectedProviderStatus, projectCwd)
    },
    dismiss,
    trigger,
    items: composerCommandItems({
      trigger,
      skills,
      entries: search.entries,
      selectedProviderStatus,
      hasCompactableConversation
    }),
    skills,
    isLoading: isPath && search.isPending,
    onSelect: (item: ComposerCommandItem) => {
      if (trigger === null) return
      const { cursor, text } = resolveComposerCommandSelection({ draftMessage, trigger, item })
      select(caretAt(cursor), text)
      onChangeDraftMessage(text)
    }
  }
}
