import { View } from "react-native"
import { ComposerBottomSheet } from "../../../theme/overlays/ComposerBottomSheet"
import { ComposerSheetScrollView } from "../../../theme/overlays/ComposerSheetScrollView"
import { useAfterSheet } from "../../../theme/overlays/useAfterSheet"
import { AppText } from "../../../theme/text/AppText"
import { type CitationCardEntry, type CitationCardGroup, citationEntryLabel } from "./citationCards"
import { CitationDetails } from "./CitationDetails"

interface CitationSheetProps {
  readonly group: CitationCardGroup
  readonly entry: CitationCardEntry
  readonly visible: boolean
  readonly onClose: () => void
}

/** Shows a source where its marker is read, which may be many screens above the list of all sources. */
export function CitationSheet({ entry, group, onClose, visible }: CitationSheetProps) {
  const { begin, closeAnd } = useAfterSheet(onClose)
  return (
    <ComposerBottomSheet
      title={`引用 ${entry.number}`}
      visible={visible}
      onClose={() => closeAnd()}
      onDismissed={begin}
    >
      <ComposerSheetScrollView className="shrink grow-0">
        <View className="gap-3 px-2 pt-3 pb-2">
          <View className="gap-0.5">
            <AppText selectable className="font-orvel-bold text-base">
              {group.label}
            </AppText>
            <AppText className="text-sm text-foreground-muted">{citationEntryLabel(entry)}</AppText>
          </View>
          <CitationDetails entry={entry} group={group} leaveFor={closeAnd} />
        </View>
      </ComposerSheetScrollView>
    </ComposerBottomSheet>
  )
}
