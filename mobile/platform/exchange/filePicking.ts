import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { getDocumentAsync } from "expo-document-picker"
import { File } from "expo-file-system"
import {
  getCameraPermissionsAsync,
  type ImagePickerResult,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync
} from "expo-image-picker"
import { AccessRefused, requestAccess } from "../device/access"
import { AnswerLost } from "../device/appWindow"
import { steppingAside } from "../device/foregroundHandoff"
import { randomUuid } from "../device/random"
import { fileAt, newFileAt } from "../storage/files/fileAt"
import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"
import { sayingFullDisk } from "../storage/files/fullDisk"
import { PHOTOGRAPHS } from "../storage/files/offeredFiles"

/** A file that the user chose. The system may delete it at any moment, so copy it at once. */
export interface PickedFile {
  /** Only a photograph has one. It is the same when it is found after a sudden end of the app. */
  readonly id?: string
  readonly name: string
  /** Empty when the system does not know. */
  readonly mimeType: string
  readonly sizeBytes: number | null
  /** Answers with the bytes written. */
  readonly copyTo: (path: FilePath) => Promise<number>
  /** Only a photograph has it: to be called once its copy is on the disk where it was wanted, or nobody wants it. */
  readonly forget?: () => Promise<void>
}

export interface MediaWanted {
  /** The field that the pictures are for. A photograph is known by it after a sudden end of the app. */
  readonly field: string
  readonly source: "camera" | "library"
  /** Beside pictures. */
  readonly videos: boolean
  readonly most: number
}

export interface LostPhotograph {
  readonly field: string
  readonly picture: Required<PickedFile>
}

/** Gives nothing when the user cancels. Rejects with `AccessRefused` where she does not allow the camera. */
export interface FilePicking {
  readonly pickFiles: () => Promise<ReadonlyArray<PickedFile>>
  readonly pickMedia: (wanted: MediaWanted) => Promise<ReadonlyArray<PickedFile>>
  /** For the start of the app: what was photographed last, if the app ended before that was safe. */
  readonly lostPhotograph: () => Promise<LostPhotograph | null>
}

/**
 * Copies that the libraries have made move, which needs no room and leaves nothing behind. All else belongs to other apps,
 * and stays there.
 */
const movedTo = async (uri: string, copy: File): Promise<void> => {
  const picked = new File(uri)
  if (uri.startsWith("file:")) await picked.move(copy)
  else await picked.copy(copy)
}

const copyWith = (make: (copy: File) => Promise<void>) => async (path: FilePath) => {
  const copy = newFileAt(path)
  try {
    await sayingFullDisk(make(copy))
    return newFileAt(path).size
  } catch (error) {
    if (copy.exists) copy.delete()
    throw error
  }
}

const copyOf = (uri: string) => copyWith((copy) => movedTo(uri, copy))

// The camera needs so much memory that Android may end the app behind it, or its window alone. The library then has no
// answer any more, also where it offers to give that later: it looks for it under the name of the new window. But the
// camera writes into a file that the library has made, and that nobody is left to delete. The note of it stays until the
// photograph is on the disk in its field: the app may also end on the way there.

const NOTE: FilePath = "document/open-camera.json"

const OpenCamera = Schema.fromJsonString(
  Schema.Struct({
    field: Schema.String,
    /** What the photograph is called in its field. Earlier versions had no name for it. */
    id: Schema.optionalKey(Schema.String),
    /** What lay in the folder before. */
    earlier: Schema.Array(Schema.String)
  })
)

const fileNames = async () => (await files.list(PHOTOGRAPHS)).map(({ name }) => name)

/** False where what an earlier camera has taken is not safe yet, and waits for the next start. */
const noteOpenCamera = async (note: typeof OpenCamera.Type): Promise<boolean> => {
  if ((await files.info(NOTE)) !== null) return false
  await files.write(NOTE, Schema.encodeSync(OpenCamera)(note))
  return true
}

const closeCamera = () => files.remove(NOTE)

/** What was photographed since only these lay there. */
const photographBeside = async (
  earlier: ReadonlyArray<string>
): Promise<Pick<OfCamera, "file" | "takenAt"> | null> => {
  // The file is empty where nothing was photographed.
  const taken = (await files.list(PHOTOGRAPHS)).filter(
    ({ isDirectory, name, size }) => !isDirectory && size > 0 && !earlier.includes(name)
  )
  // The library makes a copy of its own, and may have come no further than its beginning.
  const [whole] = taken.toSorted((a, b) => b.size - a.size)
  return whole === undefined
    ? null
    : { file: fileAt(`${PHOTOGRAPHS}/${whole.name}`), takenAt: whole.modifiedAt }
}

let isPickerThoughtOpen = false

/**
 * The library answers for a second picker as if the user had closed it, and only then forgets the first. It thinks so also
 * of one whose window is gone.
 */
const openPicker = async (open: () => Promise<ImagePickerResult>): Promise<ImagePickerResult> => {
  const isRefused = isPickerThoughtOpen
  isPickerThoughtOpen = true
  try {
    const answer = await open()
    if (!isRefused) return answer
  } finally {
    isPickerThoughtOpen = false
  }
  return openPicker(open)
}

const pickedFrom = ({ assets }: ImagePickerResult): ReadonlyArray<PickedFile> =>
  (assets ?? []).map(({ fileName, fileSize, mimeType, uri }) => ({
    name: fileName ?? "",
    mimeType: mimeType ?? "",
    sizeBytes: fileSize ?? null,
    copyTo: copyOf(uri)
  }))

/**
 * The library names a photograph by chance. The lawyer reads its name in her message, and in the case where it ends up:
 * 照片 12-24 15.04.05.jpg
 */
const photographName = (given: string, takenAt: number): string => {
  const time = new Date(takenAt)
  const two = (part: number) => String(part).padStart(2, "0")
  const day = `${two(time.getMonth() + 1)}-${two(time.getDate())}`
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map(two).join(".")
  return `照片 ${day} ${clock}${/\.\w+$/.exec(given)?.[0] ?? ""}`
}

/** From the press that opens the camera until what was taken is safe. */
let isPhotographing = false

interface OfCamera {
  readonly id: string
  readonly file: File
  readonly takenAt: number
  /** False for one that the note does not speak of. */
  readonly isNoted: boolean
}

/** It is in no album, and stays where the camera has put it until it is known to be safe elsewhere. */
const photographAt = ({ file, id, isNoted, takenAt }: OfCamera): Required<PickedFile> => ({
  id,
  name: photographName(file.name, takenAt),
  mimeType: "",
  sizeBytes: file.size,
  copyTo: (path) =>
    copyWith((copy) => file.copy(copy))(path)
      // On a full disk it can still move.
      .catch(() => copyOf(file.uri)(path)),
  forget: async () => {
    // In this order: a note without a photograph says that there is none.
    if (file.exists) file.delete()
    if (isNoted) await closeCamera()
    isPhotographing = false
  }
})

const photograph = async (field: string): Promise<ReadonlyArray<PickedFile>> => {
  const access = await requestAccess(getCameraPermissionsAsync, requestCameraPermissionsAsync)
  if (access !== "granted") throw new AccessRefused(access)
  const earlier = await fileNames()
  const id = randomUuid()
  // On a full disk, a photograph may still be taken.
  const isNoted = await noteOpenCamera({ field, earlier, id }).catch(() => false)
  isPhotographing = true
  let taken: ReadonlyArray<PickedFile> = []
  try {
    const open = () => openPicker(() => launchCameraAsync({ mediaTypes: ["images"], quality: 1 }))
    const { assets } = await steppingAside(open)
    taken = (assets ?? []).map(({ uri }) =>
      photographAt({ id, file: new File(uri), takenAt: Date.now(), isNoted })
    )
  } catch (error) {
    if (!(error instanceof AnswerLost)) throw error
    const latest = await photographBeside(earlier)
    if (latest !== null) taken = [photographAt({ ...latest, id, isNoted })]
  } finally {
    if (taken.length === 0) {
      isPhotographing = false
      if (isNoted) await closeCamera().catch(() => undefined)
    }
  }
  return taken
}

const lostPhotograph = async (): Promise<LostPhotograph | null> => {
  // Whoever opened the camera still waits for it.
  if (isPhotographing) return null
  const note = await files.readText(NOTE)
  if (note === null) return null
  const open = Option.getOrNull(Schema.decodeOption(OpenCamera)(note))
  const latest = open && (await photographBeside(open.earlier))
  if (open === null || latest === null) {
    await closeCamera()
    return null
  }
  const { field, id = randomUuid() } = open
  return { field, picture: photographAt({ ...latest, id, isNoted: true }) }
}

export const filePicking: FilePicking = {
  pickFiles: async () => {
    // The library would make its copies in the thread that draws the app, which stands still until they are there.
    const { assets } = await steppingAside(() =>
      getDocumentAsync({ multiple: true, copyToCacheDirectory: false })
    )
    return (assets ?? []).map(({ mimeType, name, size, uri }) => ({
      name,
      mimeType: mimeType ?? "",
      sizeBytes: size ?? null,
      copyTo: copyOf(uri)
    }))
  },
  pickMedia: async ({ field, most, source, videos }) => {
    if (source === "camera") return photograph(field)
    const open = () =>
      openPicker(() =>
        launchImageLibraryAsync({
          mediaTypes: videos ? ["images", "videos"] : ["images"],
          allowsMultipleSelection: most > 1,
          // The pages of a contract come as she chose them.
          orderedSelection: true,
          selectionLimit: most,
          quality: 1
        })
      )
    return pickedFrom(await steppingAside(open))
  },
  lostPhotograph
}
