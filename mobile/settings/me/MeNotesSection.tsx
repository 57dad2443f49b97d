import { useAtomValue } from "@effect/atom-react/Hooks"
import { View } from "react-native"
import { formatRecordingTimer } from "../../capture/captureTimes"
import type { QueuedCaptureNote } from "../../capture/notes/queuedNote"
import { ownNotesAtom } from "../../capture/notes/queuedNotes"
import { askAboutNote, listenTo, tellUnplayable } from "../../capture/recording/leftNotes"
import { useCaseTitleNow } from "../../connection/environmentProjects"
import { useScreenWork } from "../../theme/navigation/useScreenWork"
import { AppText } from "../../theme/text/AppText"
import { momentLabel } from "../../theme/time/momentLabel"
import { SectionHeading } from "../../theme/views/SectionHeading"
import { MeFlatGroup, RowButton, RowDivider } from "./MeRows"

/** When the note was spoken, and for which case. */
function NoteTitle({ note, nowMs }: { readonly note: QueuedCaptureNote; readonly nowMs: number }) {
  const { environmentId, projectId, projectTitle: title } = note
  const isOfCase = environmentId !== null && projectId !== null && title !== null
  const caseTitle = useCaseTitleNow(isOfCase ? { environmentId, projectId, title } : null)
  return (
    <AppText className="text-base">
      {[momentLabel(note.recordedAt, nowMs), caseTitle].filter(Boolean).join(" ")}
    </AppText>
  )
}

/** Spoken notes that no computer would take, also those that are tried again by themselves. Nothing while there are none. */
export function MeNotesSection({ nowMs }: { readonly nowMs: number }) {
  const notes = useAtomValue(ownNotesAtom).filter((note) => (note.problem ?? note.lastNotice) !== null)
  const { run } = useScreenWork()
  if (notes.length === 0) return null
  return (
    <>
      <SectionHeading className="mt-8" title="没归案的随记" count={notes.length} />
      <MeFlatGroup>
        {notes.map((note) => (
          // With large letters, the buttons get a line of their own.
          <View key={note.id} className="flex-row flex-wrap items-center justify-end gap-3 py-3">
            <RowDivider />
            <View className="min-w-36 flex-1 gap-0.5">
              <NoteTitle note={note} nowMs={nowMs} />
              <AppText className="text-xs text-foreground-muted">{note.problem ?? note.lastNotice}</AppText>
            </View>
            <RowButton
              label={`听 ${formatRecordingTimer(note.durationMs)}`}
              accessibilityLabel="听录音"
              onPress={() => void run((signal) => listenTo(note, signal), tellUnplayable)}
            />
            <RowButton label="处理" accessibilityLabel="再试一次或删除" onPress={() => askAboutNote(note)} />
          </View>
        ))}
      </MeFlatGroup>
    </>
  )
}
