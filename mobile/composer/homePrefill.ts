import { useFocusEffect } from "@react-navigation/native"
import { type RefObject, useCallback, useEffect, useRef, useState } from "react"
import { composerDraftOf, isHalfWritten } from "../outbox/drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../outbox/drafts/composerDrafts"
import { withDraft, withPrefill, withReplacedBack } from "../outbox/drafts/draftChanges"
import { useIsSeen } from "../theme/navigation/useIsSeen"
import { showTopToast } from "../theme/overlays/topToast"
import type { ComposerEditorHandle } from "./editor/ComposerEditor"

/** What another screen has written for the composer of the home screen, until that takes it. */
let waiting: string | null = null

/** Leaves a text for the home screen's composer; navigate to "Home" afterwards. A later text replaces an earlier one. */
export const setHomePrefill = (text: string): void => {
  waiting = text
}

const TOLD_MS = 4000

/** The screen is on its way in until then. */
const FOCUS_AFTER_MS = 120

/** A function of its own: inside a hook the compiler would read the variable once it is empty. */
const takeHomePrefill = (): string | null => {
  const text = waiting
  waiting = null
  return text
}

/**
 * Brings back the draft that stood in the field before another question was written there. If that was not sent, both stand in
 * the field, and would go out together: the lawyer is told.
 */
export const bringReplacedBack = (draftKey: string): void => {
  const { attachments, replaced } = getComposerDraftSnapshot(draftKey)
  composerDrafts.change((drafts) =>
    withDraft(drafts, draftKey, withReplacedBack(composerDraftOf(drafts, draftKey)))
  )
  if (replaced === undefined || !isHalfWritten(replaced)) return
  if (attachments.length > 0 || getComposerDraftSnapshot(draftKey).text !== replaced.text)
    showTopToast("没发出的问题接在原来没写完的内容后面", TOLD_MS)
}

/** The same for a field in which nothing stands any more of what was written there since. */
export const bringBackIntoEmpty = (draftKey: string): void => {
  if (!isHalfWritten(getComposerDraftSnapshot(draftKey))) bringReplacedBack(draftKey)
}

/**
 * Puts the waiting text into the field, with the keyboard, when the screen is seen. The draft that stood there before comes
 * back once the text is sent or left unchanged. If the lawyer has changed it, it stands below that draft.
 */
export const useHomePrefill = (
  draftKey: string | null,
  field: RefObject<ComposerEditorHandle | null>,
  isOwnScreen: boolean
): void => {
  const focusing = useRef<ReturnType<typeof setTimeout>>(undefined)
  useFocusEffect(
    useCallback(() => {
      if (draftKey === null) return
      const text = takeHomePrefill()
      if (text !== null && text !== "") composerDrafts.change((drafts) => withPrefill(drafts, draftKey, text))
      if (text !== null) focusing.current = setTimeout(() => field.current?.focusAtEnd(), FOCUS_AFTER_MS)
      return () => clearTimeout(focusing.current)
    }, [draftKey, field])
  )
  // On leaving for good, and not while a screen above chooses a case or asks about another client's: this screen is then given
  // that question's draft, or none.
  const isSeen = useIsSeen()
  useEffect(() => {
    // The keyboard would open over the tab to which she has turned, and her next tap would only close it.
    if (!isSeen) clearTimeout(focusing.current)
  }, [isSeen])
  const [own, setOwn] = useState(draftKey)
  if (isSeen && draftKey !== null && draftKey !== own) setOwn(draftKey)
  // The tab does so when it is seen again. It may have had the draft of a question on a screen above it, and is drawn anew when
  // a tablet is folded.
  useEffect(
    () => (own === null || !isOwnScreen ? undefined : () => bringReplacedBack(own)),
    [isOwnScreen, own]
  )
}
