import type { VeskoraMessageCitation } from "@quarnix/contracts/orchestration/messageMeta"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { CaseFileTypeIcon } from "../../../docket/files/CaseFileTypeIcon"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { AppText } from "../../../theme/text/AppText"
import {
  type CitationCardEntry,
  type CitationCardGroup,
  citationEntryLabel,
  groupCitationCards
} from "./citationCards"
import { CitationDetails } from "./CitationDetails"

function SourceIcon({ kind, label, url }: CitationCardGroup) {
  if (url === undefined && kind !== undefined) return <CaseFileTypeIcon name={label} size={16} />
  return (
    <SymbolView
      name={url === undefined ? "book.open" : "safari"}
      size={16}
      tintColorClassName="accent-icon-subtle"
    />
  )
}

interface EntryProps {
  readonly entry: CitationCardEntry
  readonly isOpen: boolean
  readonly onPress: () => void
}

function EntryRow({ entry, isOpen, onPress }: EntryProps) {
  const label = citationEntryLabel(entry)
  const { number } = entry
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`引用 ${number}，${label}`}
      aria-expanded={isOpen}
      onPress={onPress}
      className="min-h-11 flex-row items-center gap-2 active:opacity-60"
    >
      <AppText className="text-xs text-foreground-muted tabular-nums">{`[${number}]`}</AppText>
      <AppText numberOfLines={1} className="min-w-0 flex-1 text-sm text-foreground-secondary">
        {label}
      </AppText>
      <SymbolView
        name={isOpen ? "chevron.up" : "chevron.down"}
        size={12}
        tintColorClassName="accent-icon-subtle"
      />
    </Pressable>
  )
}

/** The sources of an answer, each on a card with the places that are cited. Only one place is open at a time. */
export function AssistantCitationCards({
  citations
}: {
  readonly citations: ReadonlyArray<VeskoraMessageCitation>
}) {
  const [openIndex, setOpenIndex] = useState<number | null>(null)
  return groupCitationCards(citations).map((group) => (
    <View key={group.sourceId} className="rounded-2xl border border-border-subtle bg-card px-3 pt-2.5">
      <View className="flex-row items-center gap-2">
        <SourceIcon {...group} />
        <AppText numberOfLines={1} className="min-w-0 flex-1 font-orvel-medium text-sm">
          {group.label}
        </AppText>
        {group.entries.length > 1 && (
          <AppText className="rounded-full bg-subtle px-2 py-0.5 text-xs text-foreground-muted">
            {`${group.entries.length} 处`}
          </AppText>
        )}
      </View>
      {group.entries.map((entry) => {
        const isOpen = entry.index === openIndex
        return (
          <View key={entry.index}>
            <EntryRow
              entry={entry}
              isOpen={isOpen}
              onPress={() => setOpenIndex(isOpen ? null : entry.index)}
            />
            {isOpen && <CitationDetails entry={entry} group={group} />}
          </View>
        )
      })}
    </View>
  ))
}
