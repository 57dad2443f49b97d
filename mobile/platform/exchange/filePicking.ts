import { File } from "expo-file-system"
import { getDocumentAsync } from "expo-document-picker"
import {
  type ImagePickerResult,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync
} from "expo-image-picker"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { steppingAside } from "../device/foregroundHandoff"
import { newFileAt } from "../storage/files/fileAt"
import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"
import { sayingFullDisk } from "../storage/files/fullDisk"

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

/** Gives nothing when the user cancels. */
export interface FilePicking {
  readonly pickFiles: () => Promise<ReadonlyArray<PickedFile>>
  readonly pickMedia: (wanted: MediaWanted) => Promise<ReadonlyArray<PickedFile>>
  /** For the start of the app: what was photographed last, if the system ended the app while the camera was open. */
  readonly lostPhotograph: () => Promise<LostPhotograph | null>
}

/** The libraries hand over copies of their own. These move, which needs no room, and leaves nothing behind. */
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

// The camera needs so much memory that Android may end the app behind it. The library then forgets what it has asked the
// camera for: it notes that only where an activity is closed in order. But the camera writes into a file that the library
// has made, and that nobody is left to delete.

const CAMERA_FOLDER: FilePath = "cache/ImagePicker"
const NOTE: FilePath = "document/open-camera.json"

const OpenCamera = Schema.fromJsonString(
  Schema.Struct({
    field: Schema.String,
    /** What lay in the folder before. */
    earlier: Schema.Array(Schema.String)
  })
)

/** False where a camera before this one has not answered: what was taken with it waits for the next start. */
const noteOpenCamera = async (field: string): Promise<boolean> => {
  if ((await files.info(NOTE)) !== null) return false
  const earlier = (await files.list(CAMERA_FOLDER)).map(({ name }) => name)
  await files.write(NOTE, Schema.encodeSync(OpenCamera)({ field, earlier }))
  return true
}

const closeCamera = () => files.remove(NOTE)

const fromCamera = async (field: string): Promise<ImagePickerResult> => {
  const { granted } = await requestCameraPermissionsAsync()
  if (!granted) throw new Error("没有相机权限，请在系统设置里允许梧岚使用相机。")
  // On a full disk, a photograph may still be taken.
  const isNoted = await noteOpenCamera(field).catch(() => false)
  try {
    return await launchCameraAsync({ mediaTypes: ["images"], quality: 1 })
  } finally {
    if (isNoted) await closeCamera().catch(() => undefined)
  }
}

const lostPhotograph = async (): Promise<LostPhotograph | null> => {
  const note = await files.readText(NOTE)
  if (note === null) return null
  const open = Option.getOrNull(Schema.decodeOption(OpenCamera)(note))
  const [latest] = (await files.list(CAMERA_FOLDER))
    // The file is empty where nothing was photographed.
    .filter(
      ({ isDirectory, name, size }) => !isDirectory && size > 0 && open?.earlier.includes(name) === false
    )
    .toSorted((a, b) => b.modifiedAt - a.modifiedAt)
  if (open === null || latest === undefined) {
    await closeCamera()
    return null
  }
  const taken: FilePath = `${CAMERA_FOLDER}/${latest.name}`
  return {
    field: open.field,
    picture: {
      name: latest.name,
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
    const { assets } = await steppingAside(() =>
      getDocumentAsync({ multiple: true, copyToCacheDirectory: true })
    )
    return (assets ?? []).map(({ mimeType, name, size, uri }) => ({
      name,
      mimeType: mimeType ?? "",
      sizeBytes: size ?? null,
      copyTo: copyOf(uri)
    }))
  },
  pickMedia: async ({ field, most, source, videos }) => {
    const { assets } = await steppingAside(() =>
      source === "camera"
        ? fromCamera(field)
        : launchImageLibraryAsync({
            mediaTypes: videos ? ["images", "videos"] : ["images"],
            allowsMultipleSelection: most > 1,
            selectionLimit: most,
            quality: 1
          })
    )
    return (assets ?? []).map(({ fileName, fileSize, mimeType, uri }) => ({
      name: fileName ?? "",
      mimeType: mimeType ?? "",
      sizeBytes: fileSize ?? null,
      copyTo: copyOf(uri)
    }))
  },
  lostPhotograph
}
