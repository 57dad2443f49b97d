import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { loadOnce } from "@quarnix/shared/loadOnce"
import * as Atom from "effect/reactivity/Atom"
import { accountUserIdAtom } from "../../account/accountSession"
import { type RecordedSound, recorder } from "../../platform/media/recorder"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { UserFacingError } from "../../theme/text/errorTexts"
import { type QueuedCaptureNote, readQueuedNote, SHORTEST_NOTE_MS } from "./queuedNote"

// Two files for each note, its record and its sound, so that nothing that happens to one note touches another. They stay
// until a computer has filed the note, or the lawyer deletes it.

const FOLDER = "document/capture-outbox"

/** While a note is spoken, its record lies apart from those that are sent, and its sound where the recorder writes it. */
const BEGUN_FOLDER = "document/capture-begun"

const ENDINGS = { "audio/aac": "aac", "audio/mp4": "m4a", "audio/wav": "wav" } as const

const fileOf = ({ id }: Pick<QueuedCaptureNote, "id">, ending: string): FilePath =>
  `${FOLDER}/${encodeURIComponent(id)}.${ending}`

const begunFileOf = ({ id }: Pick<QueuedCaptureNote, "id">): FilePath => `${BEGUN_FOLDER}/${id}.json`

/** The paths of recordings that are not stored with their note yet, by the note's id. */
const unstored = new Map<string, FilePath>()

const placeOf = (note: QueuedCaptureNote) => fileOf(note, ENDINGS[note.mimeType])

/** The file with what was spoken. */
export const soundOf = (note: QueuedCaptureNote) => unstored.get(note.id) ?? placeOf(note)

export const queuedNotesAtom = Atom.make<ReadonlyArray<QueuedCaptureNote>>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:queued-capture-notes")
)

export const getQueuedNotes = (): ReadonlyArray<QueuedCaptureNote> => appAtomRegistry.get(queuedNotesAtom)

/** The notes of the lawyer who is signed in. Those of others wait for their account. */
export const ownNotesAtom = Atom.make((get): ReadonlyArray<QueuedCaptureNote> => {
  const account = get(accountUserIdAtom) ?? null
  if (account === null) return []
  return get(queuedNotesAtom).filter(({ accountId }) => accountId === null || accountId === account)
}).pipe(Atom.withLabel("mobile:own-capture-notes"))

const update = (next: (notes: ReadonlyArray<QueuedCaptureNote>) => ReadonlyArray<QueuedCaptureNote>) =>
  appAtomRegistry.update(queuedNotesAtom, next)

const write = (note: QueuedCaptureNote) => files.write(fileOf(note, "json"), JSON.stringify(note))

/** The ids of notes that this run of the app has begun or queued. Loading skips them: their files may be half written. */
const ofThisRun = new Set<string>()

/** Stores a note before anything is spoken, so that it survives a sudden end of the app. Its length is the longest allowed. */
export const beginNote = async (note: QueuedCaptureNote): Promise<void> => {
  ofThisRun.add(note.id)
  await files.write(begunFileOf(note), JSON.stringify(note))
}

/** To be called once the note is queued or discarded. */
export const forgetBegunNote = (note: QueuedCaptureNote): Promise<void> => files.remove(begunFileOf(note))

const readNote = async (name: string): Promise<QueuedCaptureNote | null> => {
  const record: FilePath = `${FOLDER}/${name}`
  const note = readQueuedNote((await files.readText(record)) ?? "")
  if (note === null || ofThisRun.has(note.id)) return null
  if (note.text !== null || (await files.info(soundOf(note))) !== null) return note
  // A note that was never transcribed is worth nothing without its recording.
  await files.remove(record)
  return null
}

/** Queues what was spoken until the app ended. */
const takeIn = async (begun: QueuedCaptureNote): Promise<ReadonlyArray<QueuedCaptureNote>> => {
  const sound = await recorder.recover(begun.id)
  // The app may have ended between the two files of the note.
  const queued = readQueuedNote((await files.readText(fileOf(begun, "json"))) ?? "")
  if (sound === null || (queued === null && sound.durationMs < SHORTEST_NOTE_MS)) {
    if (sound !== null) await files.remove(sound.path)
    await forgetBegunNote(begun)
    return []
  }
  const { mimeType } = sound
  const durationMs = Math.min(begun.durationMs, sound.durationMs)
  const note = queued ?? { ...begun, mimeType, durationMs, isCutOff: true }
  await enqueueRecording(note, sound)
  return [note]
}

const takeInBegun = async (): Promise<ReadonlyArray<QueuedCaptureNote>> => {
  const taken: Array<QueuedCaptureNote> = []
  for (const { name } of await files.list(BEGUN_FOLDER)) {
    const begun = readQueuedNote((await files.readText(`${BEGUN_FOLDER}/${name}`)) ?? "")
    // A note that can't be read does not hold up the others.
    if (begun !== null && !ofThisRun.has(begun.id)) taken.push(...(await takeIn(begun).catch(() => [])))
  }
  return taken
}

/**
 * Loads the queued notes, and resolves to those that were recovered after a sudden end of the app. After a failure, the next call
 * tries again.
 */
export const loadQueuedNotes = loadOnce(async () => {
  const recovered = await takeInBegun()
  const records = (await files.list(FOLDER)).filter(({ name }) => name.endsWith(".json"))
  // A record that can't be read is kept on the disk.
  const found = await Promise.all(records.map(({ name }) => readNote(name).catch(() => null)))
  update((notes) => [...found.flatMap((note) => note ?? []), ...notes])
  return recovered
})

/** Writes both files of a note. If the app ends in between, the next start finds the begun note, and does the rest. */
const store = async (note: QueuedCaptureNote): Promise<void> => {
  await write(note)
  await files.move(soundOf(note), placeOf(note))
  unstored.delete(note.id)
  await forgetBegunNote(note).catch(() => undefined)
}

/**
 * Answers whether the note is on the disk. One that has found no room there is queued all the same, and lasts as long as
 * the app runs.
 */
export const enqueueRecording = async (note: QueuedCaptureNote, sound: RecordedSound): Promise<boolean> => {
  ofThisRun.add(note.id)
  unstored.set(note.id, sound.path)
  const isStored = await store(note).then(
    () => true,
    () => false
  )
  update((notes) => [...notes, note])
  return isStored
}

/** Tries again to store notes for which the disk had no room. Rejects if there is still not enough. */
export const storeLeftNotes = async (): Promise<void> => {
  const left = getQueuedNotes().filter(({ id }) => unstored.has(id))
  for (const note of left) await store(note).catch(() => undefined)
  if (left.some(({ id }) => unstored.has(id))) throw new Error("There is no room for a spoken note.")
}

/**
 * Replaces a note. If the disk has no room for the change, this rejects, but the app works with the change until it ends. It also
 * rejects if the note is gone: the lawyer may have deleted it while a computer was writing it down.
 */
export const saveQueuedNote = async (note: QueuedCaptureNote): Promise<void> => {
  if (!getQueuedNotes().some(({ id }) => id === note.id)) throw new UserFacingError("这条随记已经不在手机上")
  update((notes) => notes.map((each) => (each.id === note.id ? note : each)))
  await write(note)
}

/** The record is deleted last. If the app ends before that, the note is sent again, and the computer recognizes its id. */
export const removeQueuedNote = async (note: QueuedCaptureNote): Promise<void> => {
  await files.remove(soundOf(note))
  await files.remove(fileOf(note, "json"))
  unstored.delete(note.id)
  update((notes) => notes.filter(({ id }) => id !== note.id))
}

export const readQueuedAudio = async (note: QueuedCaptureNote): Promise<string> => {
  const bytes = await files.readBytes(soundOf(note))
  if (bytes === null) throw new Error("The recording is gone.")
  return bytesToBase64Url(bytes)
}
