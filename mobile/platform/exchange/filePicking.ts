import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { type DocumentPickerAsset, getDocumentAsync } from "expo-document-picker"
import { File } from "expo-file-system"
import {
  getCameraPermissionsAsync,
  type ImagePickerResult,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync
} from "expo-image-picker"
import { Platform } from "react-native"
import { AccessRefused, requestAccess } from "../device/access"
import { AnswerLost } from "../device/appWindow"
import { steppingAside } from "../device/foregroundHandoff"
import { network } from "../device/network"
import { randomUuid } from "../device/random"
import { showAlert } from "../screen/alerts"
import { fileAt, newFileAt } from "../storage/files/fileAt"
import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"
import { sayingFullDisk } from "../storage/files/fullDisk"
import { PHOTOGRAPHS } from "../storage/files/offeredFiles"
import { CutShort } from "./cutShort"

/** A file that the user chose. The system may delete it at any moment, so copy it at once. */
export interface PickedFile {
  /** Only a photograph has an id. It is the same when the photograph is found after a sudden end of the app. */
  readonly id?: string
  readonly name: string
  /** Empty when the system does not know. */
  readonly mimeType: string
  readonly sizeBytes: number | null
  /** Resolves to the number of bytes written. */
  readonly copyTo: (path: FilePath) => Promise<number>
  /**
   * Deletes the camera's own file, so only photographs have this. To be called once the copy is safe on the disk, or the
   * photograph is not wanted any more.
   */
  readonly forget?: () => Promise<void>
  /** Deletes what the system has copied for the app. To be called for what is refused: a film would fill the phone. */
  readonly drop?: () => Promise<void>
}

export interface MediaWanted {
  /** The field that the pictures are for. A photograph is known by it after a sudden end of the app. */
  readonly field: string
  readonly source: "camera" | "library"
  /** Whether videos can be chosen too. */
  readonly videos: boolean
  readonly most: number
}

type Photograph = Required<Omit<PickedFile, "drop">>

export interface LostPhotograph {
  readonly field: string
  readonly picture: Photograph
}

/**
 * Lets the user choose files or pictures, or take a photograph. Gives nothing when she cancels. Rejects with `AccessRefused`
 * where she does not allow the camera.
 */
export interface FilePicking {
  readonly pickFiles: () => Promise<ReadonlyArray<PickedFile>>
  readonly pickMedia: (wanted: MediaWanted) => Promise<ReadonlyArray<PickedFile>>
  /** To be called at the start of the app. Gives the last photograph if the app ended before a copy of it was safe. */
  readonly lostPhotograph: () => Promise<LostPhotograph | null>
}

/**
 * Moves copies that the libraries have made, which needs no room on the disk. All other files belong to other apps, and are
 * copied.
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

/** How many bytes came of each document that was cut short, by the size that the drive told and the document's name. */
const cutShort = new Map<string, number>()

const isOffline = () =>
  network.state().then(
    ({ isConnected }) => isConnected === false,
    () => false
  )

/**
 * A cloud drive that loses its connection may end a document early, as if that were all. But some drives tell wrong sizes: if a
 * second attempt brings as much, the document may be whole, and the user is asked to look.
 */
const wholeCopyOf =
  ({ name, size, uri }: DocumentPickerAsset) =>
  async (path: FilePath) => {
    const copied = await copyOf(uri)(path)
    const document = `${size} ${name}`
    if (copied >= (size ?? 0)) {
      // This drive tells the right size. If less comes another time, that is not all.
      cutShort.delete(document)
      return copied
    }
    // Without a network, a drive hands out the same part of the document each time.
    if (copied === 0 || cutShort.get(document) !== copied || (await isOffline())) {
      cutShort.set(document, copied)
      throw new CutShort()
    }
    showAlert("文件可能不完整", `${name} 两次读到的都比网盘写的小。请核对内容是否完整。`)
    return copied
  }

// The camera needs so much memory that Android may end the app behind it, or only close its window. The library then never
// gives the photograph, not even when asked for it later: it looks for it under the name of the new window. But the file that
// the camera has written is still there. So the app notes on the disk for which field it has opened the camera. The note stays
// until the photograph is safe in that field.

const NOTE: FilePath = "document/open-camera.json"

const OpenCamera = Schema.fromJsonString(
  Schema.Struct({
    field: Schema.String,
    /** The id of the photograph in its field. Earlier versions had none. */
    id: Schema.optionalKey(Schema.String),
    /** The files that were in the camera's folder before the photograph. */
    earlier: Schema.Array(Schema.String)
  })
)

const fileNames = async () => (await files.list(PHOTOGRAPHS)).map(({ name }) => name)

/** Notes that the camera is open. False if an earlier photograph is not safe yet: its note then stays for the next start. */
const noteOpenCamera = async (note: typeof OpenCamera.Type): Promise<boolean> => {
  if ((await files.info(NOTE)) !== null) return false
  await files.write(NOTE, Schema.encodeSync(OpenCamera)(note))
  return true
}

const closeCamera = () => files.remove(NOTE)

/** The photograph that has come into the camera's folder since only the `earlier` files were there. */
const photographBeside = async (
  earlier: ReadonlyArray<string>
): Promise<Pick<OfCamera, "file" | "takenAt"> | null> => {
  // The file is empty where nothing was photographed.
  const taken = (await files.list(PHOTOGRAPHS)).filter(
    ({ isDirectory, name, size }) => !isDirectory && size > 0 && !earlier.includes(name)
  )
  // The library makes a copy there, which may have been cut off: the larger file is the whole photograph.
  const [whole] = taken.toSorted((a, b) => b.size - a.size)
  return whole === undefined
    ? null
    : { file: fileAt(`${PHOTOGRAPHS}/${whole.name}`), takenAt: whole.modifiedAt }
}

/**
 * Since Android 13, the system itself lets nobody choose too many pictures. On older phones without Google's services that is
 * possible, and the library would then leave out the last ones without a word. So it gives all of them, and the app says which
 * find no room.
 */
const selectionLimit = (most: number): number => (Number(Platform.Version) >= 33 ? most : 0)

let isPickerThoughtOpen = false

/**
 * While the library believes a picker to be open, it answers for the next one as if the user had closed it, and only then
 * opens others again. It also believes so of a picker whose window is gone. So such an answer is ignored, and the picker opened
 * once more.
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
    copyTo: copyOf(uri),
    drop: async () => {
      const copy = new File(uri)
      if (uri.startsWith("file:") && copy.exists) copy.delete()
    }
  }))

/** The library copies all that was chosen. If there is no room for it, what it has copied by then would stay. */
const pickFromGallery = async (
  open: () => Promise<ImagePickerResult>
): Promise<ReadonlyArray<PickedFile>> => {
  const earlier = await fileNames()
  try {
    return pickedFrom(await sayingFullDisk(steppingAside(open)))
  } catch (error) {
    for (const name of await fileNames())
      if (!earlier.includes(name)) await files.remove(`${PHOTOGRAPHS}/${name}`)
    throw error
  }
}

/**
 * The library gives photographs random names. The lawyer reads the name in her message, and in the case where it ends up:
 * 照片 12-24 15.04.05.jpg
 */
const photographName = (given: string, takenAt: number): string => {
  const time = new Date(takenAt)
  const two = (part: number) => String(part).padStart(2, "0")
  const day = `${two(time.getMonth() + 1)}-${two(time.getDate())}`
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map(two).join(".")
  return `照片 ${day} ${clock}${/\.\w+$/.exec(given)?.[0] ?? ""}`
}

/** True from the press that opens the camera until the photograph is safe. */
let isPhotographing = false

interface OfCamera {
  readonly id: string
  readonly file: File
  readonly takenAt: number
  /** Whether the note on the disk is about this photograph. */
  readonly isNoted: boolean
}

/** The photograph is in no album. So the camera's file stays until `forget` says that a copy of it is safe. */
const photographAt = ({ file, id, isNoted, takenAt }: OfCamera): Photograph => ({
  id,
  name: photographName(file.name, takenAt),
  mimeType: "",
  sizeBytes: file.size,
  copyTo: (path) =>
    copyWith((copy) => file.copy(copy))(path)
      // On a full disk, the photograph cannot be copied, but still be moved.
      .catch(() => copyOf(file.uri)(path)),
  forget: async () => {
    // The order matters: if the app ends in between, a note without a photograph does no harm.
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
  // On a full disk the note cannot be written, but a photograph may still be taken.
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
  // The field that opened the camera is still waiting for the photograph itself.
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
    return (assets ?? []).map((document) => ({
      name: document.name,
      mimeType: document.mimeType ?? "",
      sizeBytes: document.size ?? null,
      copyTo: wholeCopyOf(document)
    }))
  },
  pickMedia: async ({ field, most, source, videos }) => {
    if (source === "camera") return photograph(field)
    const open = () =>
      openPicker(() =>
        launchImageLibraryAsync({
          mediaTypes: videos ? ["images", "videos"] : ["images"],
          allowsMultipleSelection: most > 1,
          // The pages of a contract stay in the order in which the user has chosen them.
          orderedSelection: true,
          selectionLimit: selectionLimit(most),
          quality: 1
        })
      )
    return pickFromGallery(open)
  },
  lostPhotograph
}
