import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import * as Atom from "effect/reactivity/Atom"
import type { RecordedSound } from "../../platform/media/recorder"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { type QueuedCaptureNote, readQueuedNote } from "./queuedNote"

// Two files for each note, its record and its sound, so that nothing that happens to one note touches another. They stay
// until a computer has filed the note, or refused it for good.

const FOLDER = "document/capture-outbox"

const ENDINGS = { "audio/mp4": "m4a", "audio/wav": "wav" } as const

const fileOf = ({ id }: Pick<QueuedCaptureNote, "id">, ending: string): FilePath =>
  `${FOLDER}/${encodeURIComponent(id)}.${ending}`

const soundOf = (note: QueuedCaptureNote) => fileOf(note, ENDINGS[note.mimeType])

export const queuedNotesAtom = Atom.make<ReadonlyArray<QueuedCaptureNote>>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:queued-capture-notes")
)

export const getQueuedNotes = (): ReadonlyArray<QueuedCaptureNote> => appAtomRegistry.get(queuedNotesAtom)

const has = (notes: ReadonlyArray<QueuedCaptureNote>, { id }: QueuedCaptureNote) =>
  notes.some((note) => note.id === id)

const update = (next: (notes: ReadonlyArray<QueuedCaptureNote>) => ReadonlyArray<QueuedCaptureNote>) =>
  appAtomRegistry.update(queuedNotesAtom, next)

const write = (note: QueuedCaptureNote) => files.write(fileOf(note, "json"), JSON.stringify(note))

const readNote = async (name: string): Promise<QueuedCaptureNote | null> => {
  const record: FilePath = `${FOLDER}/${name}`
  const note = readQueuedNote((await files.readText(record)) ?? "")
  if (note === null || note.text !== null || (await files.info(soundOf(note))) !== null) return note
  // A note that was never transcribed is worth nothing without its recording.
  await files.remove(record)
  return null
}

const load = async () => {
  const records = (await files.list(FOLDER)).filter(({ name }) => name.endsWith(".json"))
  // One that cannot be read stays where it is.
  const found = await Promise.all(records.map(({ name }) => readNote(name).catch(() => null)))
  // What was recorded meanwhile is newer here than on the disk.
  update((notes) => [...found.flatMap((note) => (note === null || has(notes, note) ? [] : [note])), ...notes])
}

let loading: Promise<void> | undefined

/** After a failure, the next call tries again. */
export const loadQueuedNotes = (): Promise<void> => {
  loading ??= load().catch((error: unknown) => {
    loading = undefined
    throw error
  })
  return loading
}

/** Rejects when the note cannot be kept; then nothing of it is left. */
export const enqueueRecording = async (note: QueuedCaptureNote, sound: RecordedSound): Promise<void> => {
  try {
    await files.move(sound.path, soundOf(note))
    await write(note)
  } catch (error) {
    await Promise.allSettled([files.remove(sound.path), files.remove(soundOf(note))])
    throw error
  }
  update((notes) => [...notes, note])
}

export const saveQueuedNote = async (note: QueuedCaptureNote): Promise<void> => {
  await write(note)
  update((notes) => notes.map((each) => (each.id === note.id ? note : each)))
}

/** The record is deleted last. If the app ends before that, the note is sent again, with an id known by then. */
export const removeQueuedNote = async (note: QueuedCaptureNote): Promise<void> => {
  await files.remove(soundOf(note))
  await files.remove(fileOf(note, "json"))
  update((notes) => notes.filter(({ id }) => id !== note.id))
}

export const readQueuedAudio = async (note: QueuedCaptureNote): Promise<string> => {
  const bytes = await files.readBytes(soundOf(note))
  if (bytes === null) throw new Error("The recording is gone.")
  return bytesToBase64Url(bytes)
}
