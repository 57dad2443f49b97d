import { useFocusEffect } from "@react-navigation/native"
import { type RefObject, useCallback, useEffect } from "react"
import { composerDraftOf } from "../outbox/drafts/composerDraft"
import { composerDrafts } from "../outbox/drafts/composerDrafts"
import { withDraft, withPrefill, withReplacedBack } from "../outbox/drafts/draftChanges"
import type { ComposerEditorHandle } from "./editor/ComposerEditor"

/** What another screen has written for the composer of the home screen, until that takes it. */
let waiting: string | null = null

/** To be followed by going home. Of two texts the later counts. */
export const setHomePrefill = (text: string): void => {
  waiting = text
}

/** The screen is on its way in until then. */
const FOCUS_AFTER_MS = 120

/** A function of its own: inside a hook the compiler would read the variable once it is empty. */
const takeHomePrefill = (): string | null => {
  const text = waiting
  waiting = null
  return text
}

/**
 * Puts the text into the field when the screen is seen, and the keyboard with it. Whoever leaves the text as it is finds
 * again what stood there before; so does whoever sends it. What she has made of it stands below that.
 */
export const useHomePrefill = (
  draftKey: string | null,
  field: RefObject<ComposerEditorHandle | null>
): void => {
  useFocusEffect(
    useCallback(() => {
      if (draftKey === null) return
      const text = takeHomePrefill()
      if (text !== null && text !== "") composerDrafts.change((drafts) => withPrefill(drafts, draftKey, text))
      const focusing =
        text === null ? undefined : setTimeout(() => field.current?.focusAtEnd(), FOCUS_AFTER_MS)
      return () => clearTimeout(focusing)
    }, [draftKey, field])
  )
  // Not while a case is chosen for it on a screen above.
  useEffect(
    () => () => {
      if (draftKey !== null)
        composerDrafts.change((drafts) =>
          withDraft(drafts, draftKey, withReplacedBack(composerDraftOf(drafts, draftKey)))
        )
    },
    [draftKey]
  )
}
