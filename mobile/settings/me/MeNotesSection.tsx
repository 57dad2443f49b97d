import { useAtomValue } from "@effect/atom-react/Hooks"
import { formatRecordingTimer } from "../../capture/captureTimes"
import { ownNotesAtom } from "../../capture/notes/queuedNotes"
import { askAboutNote, listenTo } from "../../capture/recording/leftNotes"
import { momentLabel } from "../../theme/time/momentLabel"
import { SectionHeading } from "../../theme/views/SectionHeading"
import { MeFlatGroup, MeFlatRow, RowButton } from "./MeRows"

/** Spoken notes that no computer would take. Nothing while there are none. */
export function MeNotesSection({ nowMs }: { readonly nowMs: number }) {
  const notes = useAtomValue(ownNotesAtom).filter(({ problem }) => problem !== null)
  if (notes.length === 0) return null
  return (
    <>
      <SectionHeading className="mt-8" title="没归案的随记" count={notes.length} />
      <MeFlatGroup>
        {notes.map((note) => (
          <MeFlatRow
            key={note.id}
            icon="mic"
            title={[momentLabel(note.recordedAt, nowMs), note.projectTitle].filter(Boolean).join(" ")}
            subtitle={note.problem}
            right={
              <>
                <RowButton
                  label={`听 ${formatRecordingTimer(note.durationMs)}`}
                  accessibilityLabel="听录音"
                  onPress={() => void listenTo(note)}
                />
                <RowButton
                  label="处理"
                  accessibilityLabel="再试一次或删除"
                  onPress={() => askAboutNote(note)}
                />
              </>
            }
          />
        ))}
      </MeFlatGroup>
    </>
  )
}
