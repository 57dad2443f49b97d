/** The first bytes of each kind of picture that agents can look at. */
const BEGINNINGS = [
  ["image/jpeg", "jpg", /^\xff\xd8\xff/],
  ["image/png", "png", /^\x89PNG/],
  ["image/gif", "gif", /^GIF8/],
  ["image/webp", "webp", /^RIFF[^]{4}WEBP/]
] as const

export const PICTURE_HEAD_BYTES = 12

/** The formats in which phones save photographs, such as HEIC. Agents cannot look at them. */
const HEIF = /^[^]{4}ftyp(?:hei[cmsx]|hev[cmsx]|mif1|msf1|avif)/

interface PictureType {
  readonly mimeType: string
  readonly extension: string
}

const textOf = (head: Uint8Array) => String.fromCharCode(...head.subarray(0, PICTURE_HEAD_BYTES))

export const isHeifPicture = (head: Uint8Array): boolean => HEIF.test(textOf(head))

/**
 * An image's type by its first bytes. The name can't be trusted, because phones keep the old extension when they convert an
 * image.
 */
export const pictureTypeOf = (head: Uint8Array): PictureType | null => {
  const text = textOf(head)
  const found = BEGINNINGS.find(([, , beginning]) => beginning.test(text))
  return found === undefined ? null : { mimeType: found[0], extension: found[1] }
}

/** The name, with the extension that fits the picture. The end of "借条 2024.12.25" is a day, and no extension. */
export const pictureName = (name: string, { extension }: PictureType): string => {
  const isRight = extension === "jpg" ? /\.jpe?g$/i : new RegExp(`\\.${extension}$`, "i")
  if (isRight.test(name)) return name
  return `${name.replace(/\.[a-z]\w{0,4}$/i, "") || "image"}.${extension}`
}
