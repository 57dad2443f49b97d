import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { askUnlessJustAnswered } from "../../connection/cachedQuery"
import { isHalfWritten } from "../../outbox/drafts/composerDraft"
import { getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { keyboard } from "../../platform/screen/keyboard"
import { isWindowInUse, onceUncovered } from "../../theme/overlays/coveredScreens"
import { showTopToast } from "../../theme/overlays/topToast"
import { afterPress } from "../../theme/presses/afterPress"
import { askSteward, patrolNow } from "../chat/pressing"
import type { StewardInputAttachment } from "../composer/inputAttachments"
import { assistantAtom, refreshAssistant } from "../data/assistantAtom"
import { stewardSnapshotAtom } from "../data/stewardCells"
import { reachOf } from "../data/stewardReach"
import { stewardDraftKey } from "../drafts/stewardDraft"
import type { StewardBriefLink } from "../messages/stewardBlocks"
import { isQuestion } from "../rules/kinds/questions"
import { changeDesk, type StewardDesk, type StewardTab, viewOfDesk } from "./stewardDesk"

// What a press changes on a steward's screen.

export const toEnd = ({ parts }: StewardDesk, { animated = false } = {}): void =>
  parts.list?.scrollToEnd({ animated })

/** How long a note with the name of a case stays: long enough to read the name. */
const TOLD_MS = 4000

type DeskCase = ReturnType<typeof viewOfDesk>["project"]

/**
 * Says where a half-written text about one case is, when the conversation about all cases opens. It stood in the field until
 * then.
 */
const tellWhereBegun = (begunFor: DeskCase): void => {
  if (begunFor !== null) showTopToast(`没发出的话在「${begunFor.title}」的对话里`, TOLD_MS)
}

/** Opens the conversation. From another page, that is the one about all cases. */
const openChat = (desk: StewardDesk): void => {
  const { begunFor, tab } = viewOfDesk(desk)
  if (tab !== "chat") tellWhereBegun(begunFor)
  changeDesk(desk, { tab: "chat" })
}

/** Opens the conversation at its end. */
const showChat = (desk: StewardDesk): void => {
  openChat(desk)
  toEnd(desk)
}

/** Opens the conversation at a card that is still to be decided there. */
export const showCard = (
  desk: StewardDesk,
  card: Pick<VeskoraAssistantCard, "class" | "id" | "kind">,
  distance: number
): void => {
  openChat(desk)
  desk.parts.list?.scrollTo({ key: `${isQuestion(card) ? "ask" : "confirm"}-${card.id}`, distance })
}

/** Whether something stands in the field of the conversation that was not sent yet. */
const isWritingAt = (desk: StewardDesk): boolean =>
  isHalfWritten(
    getComposerDraftSnapshot(stewardDraftKey(desk.environmentId, viewOfDesk(desk).project?.id ?? null))
  )

/** The conversation's case, if something was begun about it. */
const caseBegunFor = (desk: StewardDesk): DeskCase => (isWritingAt(desk) ? viewOfDesk(desk).project : null)

/** Gives the field the focus. Each case has a field of its own, which is there only once it is drawn. */
const writeOn = ({ parts }: StewardDesk): void => {
  if (parts.field !== null) requestAnimationFrame(() => parts.field?.focus())
}

/** Opens another page than the conversation. Such a page is about all cases. */
export const openPage = (desk: StewardDesk, tab: Exclude<StewardTab, "chat">): void => {
  desk.parts.field?.blur()
  askUnlessJustAnswered([assistantAtom(desk.environmentId)])
  if (viewOfDesk(desk).tab === "chat") changeDesk(desk, { begunFor: caseBegunFor(desk) })
  changeDesk(desk, { tab, project: null })
}

/** Leads from another page back to what the lawyer was writing in the conversation. She may only have looked up a date for it. */
export const returnToChat = (desk: StewardDesk): void => {
  const { begunFor, tab } = viewOfDesk(desk)
  if (tab !== "chat") changeDesk(desk, { tab: "chat", project: begunFor })
}

/**
 * Leads to the field in which the spoken words now stand. While the lawyer writes in another one, or answers a card, it only
 * says where they are: she would press "send" under words that she has not read, or lose the card. It does the same if she has
 * left the screen, or if a sheet covers it: a request that she fills in there would go out as about this case. She is told once
 * the sheet has closed, because it may hide the top of the screen.
 */
export const showSpoken = (desk: StewardDesk, project: DeskCase, isSeen = true): void => {
  const { focusedCardId, isKeyboardPutAway, project: present, tab } = viewOfDesk(desk)
  const isWriting = isWritingAt(desk) || (focusedCardId !== null && !isKeyboardPutAway)
  const isCovered = !isSeen || isWindowInUse()
  if (isCovered || (tab === "chat" && project !== null && project.id !== present?.id && isWriting)) {
    const place = project === null ? "律师助理" : `「${project.title}」`
    return onceUncovered(() => showTopToast(`听写的话在${place}的对话里`, TOLD_MS))
  }
  changeDesk(desk, { tab: "chat", project })
  writeOn(desk)
}

export const selectTab = (desk: StewardDesk, tab: StewardTab): void => {
  if (tab !== "chat") return openPage(desk, tab)
  if (viewOfDesk(desk).tab === "chat") toEnd(desk, { animated: true })
  returnToChat(desk)
}

export const leaveCase = (desk: StewardDesk): void => {
  tellWhereBegun(caseBegunFor(desk))
  // The lawyer writes on an open keyboard, or with real keys into a field that has the focus. The focus alone does not tell: a
  // browser takes it away with this press, and Android leaves it in a field whose keyboard was put away.
  const isWriting =
    keyboard.height() > 0 || (desk.parts.field?.isFocused() === true && !viewOfDesk(desk).isKeyboardPutAway)
  changeDesk(desk, { project: null })
  if (isWriting) writeOn(desk)
  toEnd(desk)
}

/** Sends a message to the steward. Resolves to false if it was not taken. */
export const askFromDesk = (
  desk: StewardDesk,
  text: string,
  {
    attachments = [],
    isKept = false,
    projectId = viewOfDesk(desk).project?.id ?? null
  }: {
    readonly attachments?: ReadonlyArray<StewardInputAttachment>
    /** The case that the message is about, or null. If this is absent, it is the case that the desk shows now. */
    readonly projectId?: string | null
    /** True if the text stays in the field until the computer has it. */
    readonly isKept?: boolean
  } = {}
): Promise<boolean> =>
  askSteward(desk.environmentId, { text, attachments, isKept, projectId }, () => showChat(desk))

export const patrolFromDesk = (desk: StewardDesk): void => {
  showChat(desk)
  void patrolNow(desk.environmentId)
}

export const openPrompts = (desk: StewardDesk): void => changeDesk(desk, { sheet: "prompts" })

export const closeSheet = (desk: StewardDesk): void => changeDesk(desk, { sheet: null })

/** Opens the page to which a row of a brief leads. */
export const followBrief = (desk: StewardDesk, link: StewardBriefLink): void => {
  switch (link.type) {
    case "project":
      return desk.openCase(link.projectId)
    case "schedule":
    case "revenue":
      return openPage(desk, "today")
    case "handoff":
      return openPage(desk, "tasks")
    case "artifact": {
      const { artifacts = [] } = appAtomRegistry.get(stewardSnapshotAtom(desk.environmentId)) ?? {}
      const artifact = artifacts.find(({ id }) => id === link.artifactId)
      return artifact ? changeDesk(desk, { artifact }) : openPage(desk, "library")
    }
    case "files":
      return undefined
  }
}

export const toggleMessage = (desk: StewardDesk, messageId: string): void => {
  const toggle = () => {
    const expandedIds = new Set(viewOfDesk(desk).expandedIds)
    if (!expandedIds.delete(messageId)) expandedIds.add(messageId)
    changeDesk(desk, { expandedIds })
  }
  // The beginning of the message stays where it is, however much text comes or goes below.
  desk.parts.list?.keepInPlace(`msg-${messageId}`, toggle)
}

/** Call it with the card whose answer field gets the focus, and with null when the field loses it. */
export const noteFocus = (desk: StewardDesk, cardId: string | null): void => {
  desk.focus.cardId = cardId
  const tell = () => {
    if (desk.focus.cardId === cardId) {
      changeDesk(desk, { focusedCardId: cardId, isKeyboardPutAway: false })
    }
  }
  // The composer comes back, and would move the card away under the finger.
  if (cardId === null) afterPress(tell)
  else tell()
}

/** For pull-to-refresh. A computer that is away is not asked, or the spinner would not stop. */
export const refreshSteward = async ({ environmentId }: StewardDesk): Promise<void> => {
  if (reachOf(environmentId).reachable) await refreshAssistant(environmentId)
}
