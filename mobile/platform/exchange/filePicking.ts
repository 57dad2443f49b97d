import { File } from "expo-file-system"
import { getDocumentAsync } from "expo-document-picker"
import {
  type ImagePickerResult,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync
} from "expo-image-picker"
import { steppingAside } from "../device/foregroundHandoff"
import { newFileAt } from "../storage/files/fileAt"
import type { FilePath } from "../storage/files/filePath"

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
  readonly source: "camera" | "library"
  /** Beside pictures. */
  readonly videos: boolean
  readonly most: number
}

/** Gives nothing when the user cancels. */
export interface FilePicking {
  readonly pickFiles: () => Promise<ReadonlyArray<PickedFile>>
  readonly pickMedia: (wanted: MediaWanted) => Promise<ReadonlyArray<PickedFile>>
}

const copyOf = (uri: string) => async (path: FilePath) => {
  const copy = newFileAt(path)
  try {
    await new File(uri).copy(copy)
    return copy.size
  } catch (error) {
    if (copy.exists) copy.delete()
    throw error
  }
}

const fromCamera = async (): Promise<ImagePickerResult> => {
  const { granted } = await requestCameraPermissionsAsync()
  if (!granted) throw new Error("没有相机权限，请在系统设置里允许梧岚使用相机。")
  return launchCameraAsync({ mediaTypes: ["images"], quality: 1 })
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
  pickMedia: async ({ most, source, videos }) => {
    const { assets } = await steppingAside(() =>
      source === "camera"
        ? fromCamera()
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
  }
}
