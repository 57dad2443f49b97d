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
import { fileAt, newFileAt } from "../storage/files/fileAt"
import type { FilePath } from "../storage/files/filePath"
import { type FileInfo, files } from "../storage/files/files"
import { sayingFullDisk } from "../storage/files/fullDisk"
import { PHOTOGRAPHS } from "../storage/files/offeredFiles"

/** A file that the user chose. The system may delete it at any moment, so copy it at once. */
export interface PickedFile {
  readonly name: string
  /** Empty when the system does not know. */
  readonly mimeType: string
  readonly sizeBytes: number | null
  /** Answers with the bytes written. */
  readonly copyTo: (path: FilePath) => Promise<number>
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
  readonly picture: PickedFile
  /** To be called once the picture is safe elsewhere. */
  readonly forget: () => Promise<void>
}

/** Gives nothing when the user cancels. Rejects with `AccessRefused` where she does not allow the camera. */
export interface FilePicking {
  readonly pickFiles: () => Promise<ReadonlyArray<PickedFile>>
  readonly pickMedia: (wanted: MediaWanted) => Promise<ReadonlyArray<PickedFile>>
  /** For the start of the app: what was photographed last, if the system ended the app while the camera was open. */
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

const copyOf = (uri: string) => async (path: FilePath) => {
  const copy = newFileAt(path)
  try {
    await sayingFullDisk(movedTo(uri, copy))
    return newFileAt(path).size
  } catch (error) {
    if (copy.exists) copy.delete()
    throw error
  }
}

// The camera needs so much memory that Android may end the app behind it, or its window alone. The library then has no
// answer any more, also where it offers to give that later: it looks for it under the name of the new window. But the
// camera writes into a file that the library has made, and that nobody is left to delete.

const NOTE: FilePath = "document/open-camera.json"

const OpenCamera = Schema.fromJsonString(
  Schema.Struct({
    field: Schema.String,
    /** What lay in the folder before. */
    earlier: Schema.Array(Schema.String)
  })
)

const fileNames = async () => (await files.list(PHOTOGRAPHS)).map(({ name }) => name)

/** False where a camera before this one has not answered: what was taken with it waits for the next start. */
const noteOpenCamera = async (field: string, earlier: ReadonlyArray<string>): Promise<boolean> => {
  if ((await files.info(NOTE)) !== null) return false
  await files.write(NOTE, Schema.encodeSync(OpenCamera)({ field, earlier }))
  return true
}

const closeCamera = () => files.remove(NOTE)

/** What was photographed since only these lay there. */
const photographBeside = async (earlier: ReadonlyArray<string>): Promise<FileInfo | null> => {
  // The file is empty where nothing was photographed.
  const taken = (await files.list(PHOTOGRAPHS)).filter(
    ({ isDirectory, name, size }) => !isDirectory && size > 0 && !earlier.includes(name)
  )
  return taken.toSorted((a, b) => b.modifiedAt - a.modifiedAt)[0] ?? null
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

let isPhotographing = false

const photograph = async (field: string): Promise<ReadonlyArray<PickedFile>> => {
  const access = await requestAccess(getCameraPermissionsAsync, requestCameraPermissionsAsync)
  if (access !== "granted") throw new AccessRefused(access)
  const earlier = await fileNames()
  // On a full disk, a photograph may still be taken.
  const isNoted = await noteOpenCamera(field, earlier).catch(() => false)
  isPhotographing = true
  try {
    const open = () => openPicker(() => launchCameraAsync({ mediaTypes: ["images"], quality: 1 }))
    const taken = pickedFrom(await steppingAside(open))
    return taken.map((each) => ({ ...each, name: photographName(each.name, Date.now()) }))
  } catch (error) {
    if (!(error instanceof AnswerLost)) throw error
    const taken = await photographBeside(earlier)
    if (taken === null) return []
    const { modifiedAt, name, size } = taken
    return [
      {
        name: photographName(name, modifiedAt),
        mimeType: "",
        sizeBytes: size,
        copyTo: copyOf(fileAt(`${PHOTOGRAPHS}/${name}`).uri)
      }
    ]
  } finally {
    isPhotographing = false
    if (isNoted) await closeCamera().catch(() => undefined)
  }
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
  const taken: FilePath = `${PHOTOGRAPHS}/${latest.name}`
  return {
    field: open.field,
    picture: {
      name: photographName(latest.name, latest.modifiedAt),
      mimeType: "",
      sizeBytes: latest.size,
      copyTo: async (path) => {
        await files.copy(taken, path)
        return latest.size
      }
    },
    forget: async () => {
      await closeCamera()
      await files.remove(taken)
    }
  }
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
          selectionLimit: most,
          quality: 1
        })
      )
    return pickedFrom(await steppingAside(open))
  },
  lostPhotograph
}
