import { createContext, type ReactNode, use, useLayoutEffect, useMemo, useRef, useState } from "react"
import { ScrollView } from "react-native"
import {
  type ChoiceDockEntry,
  currentChoiceDockEntry,
  keepOpenChoiceDockEntries,
  registerChoiceDockEntry,
  unregisterChoiceDockEntry
} from "../../blocks/choice/choiceDock"
import { ChoiceEditingCard } from "./ChoiceEditingCard"

interface ChoiceDockRegistry {
  readonly register: (entry: ChoiceDockEntry) => void
  readonly unregister: (key: string) => void
  readonly keepOpen: (isOpen: (messageId: string) => boolean) => void
}

const RegistryContext = createContext<ChoiceDockRegistry | null>(null)
const CurrentEntryContext = createContext<ChoiceDockEntry | null>(null)

/** Stands around a screen that has a `ChoiceDockSlot`. Without one, questions are answered in their messages. */
export function ChoiceDockProvider({ children }: { readonly children: ReactNode }) {
  const [entries, setEntries] = useState<ReadonlyArray<ChoiceDockEntry>>([])
  const [registry] = useState<ChoiceDockRegistry>(() => ({
    register: (entry) => setEntries((last) => registerChoiceDockEntry(last, entry)),
    unregister: (key) => setEntries((last) => unregisterChoiceDockEntry(last, key)),
    keepOpen: (isOpen) => setEntries((last) => keepOpenChoiceDockEntries(last, isOpen))
  }))
  return (
    <RegistryContext value={registry}>
      <CurrentEntryContext value={currentChoiceDockEntry(entries)}>{children}</CurrentEntryContext>
    </RegistryContext>
  )
}

/**
 * Keeps a question in the dock while it is open, and tells whether it is there. It stays when its message is scrolled out of
 * view: the user still has to answer.
 */
export const useChoiceDockRegistration = ({
  active,
  entry: { block, key, messageId, onAnswer }
}: {
  readonly active: boolean
  readonly entry: ChoiceDockEntry
}): boolean => {
  const registry = use(RegistryContext)
  const latest = useRef(onAnswer)
  const entry = useMemo<ChoiceDockEntry>(
    () => ({ key, messageId, block, onAnswer: (answers) => latest.current(answers) }),
    [block, key, latest, messageId]
  )
  useLayoutEffect(() => {
    latest.current = onAnswer
  })
  useLayoutEffect(() => {
    if (active) registry?.register(entry)
    else registry?.unregister(entry.key)
  }, [active, entry, registry])
  return registry !== null && active
}

/**
 * Takes questions out of the dock once their message was answered, or has left the conversation, as a broken answer does when
 * the user has it written again. Their cards can't do that: they may not be on the screen any more.
 */
export const useOpenQuestions = (isOpen: (messageId: string) => boolean): void => {
  const registry = use(RegistryContext)
  useLayoutEffect(() => registry?.keepOpen(isOpen), [isOpen, registry])
}

/** Where the screen shows the question that is open. In a low window it scrolls, and leaves the rest of its column whole. */
export function ChoiceDockSlot() {
  const registry = use(RegistryContext)
  const entry = use(CurrentEntryContext)
  return (
    entry !== null && (
      <ScrollView className="grow-0" style={{ flexShrink: 1000 }} keyboardShouldPersistTaps="handled">
        <ChoiceEditingCard
          key={entry.key}
          name={entry.key}
          block={entry.block}
          interactive
          onSubmit={async (answers) => {
            const isSent = await entry.onAnswer(answers)
            if (isSent) registry?.unregister(entry.key)
            return isSent
          }}
        />
      </ScrollView>
    )
  )
}
