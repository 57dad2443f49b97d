import { fileExtension } from "../../platform/storage/files/fileExtension"

// The kinds of pictures and videos that the app can show, by the endings of their names.

const IMAGE_TYPES: Readonly<Record<string, string>> = {
  avif: "image/avif",
  gif: "image/gif",
  ico: "image/x-icon",
  jpeg: "image/jpeg",
  jpg: "image/jpeg",
  png: "image/png",
  svg: "image/svg+xml",
  webp: "image/webp"
}

const VIDEO_TYPES: Readonly<Record<string, string>> = {
  avi: "video/x-msvideo",
  m4v: "video/mp4",
  mkv: "video/x-matroska",
  mov: "video/quicktime",
  mp4: "video/mp4",
  ogv: "video/ogg",
  webm: "video/webm"
}

const typeIn = (types: Readonly<Record<string, string>>, ending: string): string | null =>
  Object.hasOwn(types, ending) ? types[ending]! : null

/** The type that computers and servers give for a file whose type they do not know. */
export const ANY_BYTES = "application/octet-stream"

/** The type without its parameters, such as a charset. */
export const bareMimeType = (mimeType = ""): string => mimeType.split(";", 1)[0]!.trim().toLowerCase()

export const videoMimeType = ({
  mimeType,
  name
}: {
  readonly name: string
  readonly mimeType?: string | undefined
}): string | null => {
  const type = bareMimeType(mimeType)
  return type.startsWith("video/") ? type : typeIn(VIDEO_TYPES, fileExtension(name))
}

/** `extension` begins with its dot, as in ".png". */
export const mediaMimeTypeFromExtension = (extension: string): string | null => {
  if (!/^\.[a-z\d]+$/i.test(extension)) return null
  const ending = fileExtension(extension)
  return typeIn(IMAGE_TYPES, ending) ?? typeIn(VIDEO_TYPES, ending)
}
