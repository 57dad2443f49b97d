import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import {
  PROVIDER_SEND_TURN_MAX_ATTACHMENTS,
  PROVIDER_SEND_TURN_MAX_FILE_BYTES,
  PROVIDER_SEND_TURN_MAX_IMAGE_BYTES
} from "@quarnix/contracts/orchestration/sendTurnLimits"
import { caseFileKindForName } from "../../docket/files/caseFileTypes"
import { uuidv4 } from "../../persistence/identifiers"
import { AccessRefused } from "../../platform/device/access"
import { CutShort } from "../../platform/exchange/cutShort"
import { filePicking, type MediaWanted, type PickedFile } from "../../platform/exchange/filePicking"
import { turnIntoJpeg } from "../../platform/media/turnIntoJpeg"
import { fileExtension } from "../../platform/storage/files/fileExtension"
import { files } from "../../platform/storage/files/files"
import { FullDisk } from "../../platform/storage/files/fullDisk"
import { explainRefusal, type RefusalTexts } from "../../theme/overlays/explainRefusal"
import { cutText } from "../../theme/text/cutText"
import { UserFacingError, userFacingErrorText } from "../../theme/text/errorTexts"
import { freshAttachmentPath } from "./attachmentFiles"
import {
  acceptedExtensionsOf,
  attachmentTooLargeMessage,
  clampFileAttachmentUploadBytes
} from "./attachmentLimits"
import type { DraftComposerAttachment } from "./draftAttachment"
import { isHeifPicture, PICTURE_HEAD_BYTES, pictureName, pictureTypeOf } from "./pictureType"

/** What the reader of a message takes, and how much of that the message has already. */
export interface AttachmentRoom {
  /** How many attachments the message can have. Absent: as many as a computer takes. */
  readonly maxCount?: number
  /** Stands over the reasons why something could not be added. Absent: 无法添加附件. */
  readonly failureTitle?: string
  /** What the user reads if there are too many. Absent: the limit of a message, and which files were left out. */
  readonly tooMany?: string
  /** Who refuses a file, as the user is told. Absent: the computer. */
  readonly reader?: string
  /** What photographs are good for. Read by users who have refused the app the camera. */
  readonly whyCamera?: string
  /** How many the message has already. */
  readonly existingCount: number
  readonly maxImageBytes: number
  /** Zero where no files are taken. */
  readonly maxFileBytes: number
  /** The file endings that are taken, without a dot and in lower case. If there are none, every file is taken. */
  readonly acceptedExtensions: ReadonlyArray<string>
}

export interface PickedAttachments {
  readonly attachments: ReadonlyArray<DraftComposerAttachment>
  /** For the user: why some of the chosen files are missing, one reason below the other. */
  readonly error: string | null
  /** Only for a photograph: to be called once it is on the disk in its field, or nobody wants it. */
  readonly forget?: () => Promise<void>
}

/** The longest name that computers take. */
const LONGEST_NAME = 160

const shortened = (name: string): string => {
  if (name.length <= LONGEST_NAME) return name
  const ending = /\.\w{1,16}$/.exec(name)?.[0] ?? ""
  return cutText(name, LONGEST_NAME - ending.length) + ending
}

export const attachmentRoom = (
  capabilities: Pick<
    ExecutionEnvironmentCapabilities,
    "fileAttachments" | "veskoraAttachmentTransfer"
  > | null,
  existingCount: number
): AttachmentRoom => {
  const transfer = capabilities?.veskoraAttachmentTransfer
  const maxFileBytes = clampFileAttachmentUploadBytes(
    transfer?.maxUploadBytes ??
      (capabilities === null
        ? // What a computer takes is not known before the first connection. It decides when the message gets there.
          PROVIDER_SEND_TURN_MAX_FILE_BYTES
        : (capabilities.fileAttachments?.maxUploadBytes ?? 0))
  )
  return {
    existingCount,
    maxImageBytes: Math.min(PROVIDER_SEND_TURN_MAX_IMAGE_BYTES, transfer?.maxUploadBytes ?? Infinity),
    maxFileBytes,
    acceptedExtensions: transfer === undefined ? [] : acceptedExtensionsOf(transfer)
  }
}

const mostIn = ({ maxCount = PROVIDER_SEND_TURN_MAX_ATTACHMENTS }: AttachmentRoom): number => maxCount

const freeIn = (room: AttachmentRoom): number => Math.max(0, mostIn(room) - room.existingCount)

/** At most this many of the files that found no room are named to the user. */
const MOST_NAMED = 5

const missingText = (left: ReadonlyArray<{ readonly name: string }>): string => {
  const names = left.slice(0, MOST_NAMED).map(({ name }) => name || "附件")
  const missing = names.join("、") + (left.length > MOST_NAMED ? ` 等 ${left.length} 个` : "")
  return missing && `没有添加：${missing}。`
}

/** `left` are the chosen files that find no room. */
export const tooManyAttachments = (
  room: AttachmentRoom,
  left: ReadonlyArray<{ readonly name: string }> = []
): string => room.tooMany ?? `每条消息最多可添加 ${mostIn(room)} 个附件。${missingText(left)}`

const VIDEO = /^(?:mp4|mov|m4v|webm)$/

const takesVideos = ({ acceptedExtensions, maxFileBytes }: AttachmentRoom): boolean =>
  maxFileBytes > 0 &&
  (acceptedExtensions.length === 0 || acceptedExtensions.some((extension) => VIDEO.test(extension)))

const refuse = (message: string): never => {
  throw new UserFacingError(message)
}

const headOf = async (path: ReturnType<typeof freshAttachmentPath>): Promise<Uint8Array> =>
  (await files.readBytes(path, { start: 0, end: PICTURE_HEAD_BYTES })) ?? new Uint8Array()

const checked = async (
  file: PickedFile,
  path: ReturnType<typeof freshAttachmentPath>,
  { acceptedExtensions, maxFileBytes, maxImageBytes, reader = "电脑端" }: AttachmentRoom
): Promise<DraftComposerAttachment> => {
  const given = shortened(file.name.trim()) || "附件"
  const copiedBytes = await file.copyTo(path)
  if (copiedBytes <= 0) refuse(`文件 ${given} 为空或无法读取。`)
  const head = await headOf(path)
  const drawnBytes = isHeifPicture(head) ? await turnIntoJpeg(path) : null
  const sizeBytes = drawnBytes ?? copiedBytes
  const picture = pictureTypeOf(drawnBytes === null ? head : await headOf(path))
  const name = picture === null ? given : shortened(pictureName(given, picture))
  if (acceptedExtensions.length > 0 && !acceptedExtensions.includes(fileExtension(name))) {
    const isOtherPicture = picture === null && caseFileKindForName(name) === "image"
    refuse(
      // A reader that takes GIF takes all of these. A reader of contracts, for example, does not.
      isOtherPicture && acceptedExtensions.includes("gif")
        ? `${name} 不是支持的图片类型，请添加 GIF、JPEG、PNG 或 WebP 图片。`
        : `${reader}不接收这种文件：${name}。`
    )
  }
  // A picture that is too large to be looked at can still be sent as a file.
  const isLookedAt = picture !== null && sizeBytes <= maxImageBytes
  if (!isLookedAt && maxFileBytes === 0) refuse(`此服务端不支持文件附件：${name}。`)
  if (!isLookedAt && sizeBytes > maxFileBytes) refuse(attachmentTooLargeMessage(name, maxFileBytes))
  const common = { id: file.id ?? uuidv4(), name, sizeBytes, fileUri: path }
  return isLookedAt
    ? { ...common, type: "image", mimeType: picture.mimeType, previewUri: path }
    : { ...common, type: "file", mimeType: file.mimeType || "application/octet-stream" }
}

const attached = async (file: PickedFile, room: AttachmentRoom): Promise<DraftComposerAttachment> => {
  const { maxFileBytes, maxImageBytes } = room
  const most = Math.max(maxFileBytes, maxImageBytes)
  if (file.sizeBytes !== null && file.sizeBytes > most) refuse(attachmentTooLargeMessage(file.name, most))
  const path = freshAttachmentPath(file.name)
  try {
    return await checked(file, path, room)
  } catch (error) {
    await files.remove(path).catch(() => undefined)
    throw error
  }
}

/** Keeps copies of what was chosen, as far as it can be sent. What is refused takes no place. */
export const attachPicked = async (
  picked: ReadonlyArray<PickedFile>,
  room: AttachmentRoom
): Promise<PickedAttachments> => {
  const free = freeIn(room)
  const attachments: Array<DraftComposerAttachment> = []
  const reasons: Array<string> = []
  for (const [index, file] of picked.entries()) {
    if (attachments.length === free) {
      reasons.push(tooManyAttachments(room, picked.slice(index)))
      break
    }
    try {
      attachments.push(await attached(file, room))
    } catch (failure) {
      // A smaller file might still fit, but then pages would be missing in the middle.
      if (failure instanceof FullDisk) {
        reasons.push(failure.message + missingText(picked.slice(index)))
        break
      }
      if (failure instanceof CutShort) {
        reasons.push(`文件 ${file.name} 没有读完整，可能是网络断了。请再添加一次。`)
        continue
      }
      const kind = VIDEO.test(fileExtension(file.name)) ? "视频" : "文件"
      reasons.push(userFacingErrorText(failure, `无法读取${kind} ${file.name || "附件"}。`))
    }
  }
  return { attachments, error: reasons.length === 0 ? null : reasons.join("\n") }
}

const CAMERA: RefusalTexts = {
  title: "需要相机权限",
  askable: "允许使用相机后即可拍照。",
  refused: "此应用没有相机权限，请前往系统设置开启。"
}

const pickedBy = async (
  pick: () => Promise<ReadonlyArray<PickedFile>>,
  room: AttachmentRoom,
  otherwise: string
): Promise<PickedAttachments> => {
  if (freeIn(room) === 0) return { attachments: [], error: tooManyAttachments(room) }
  let picked: ReadonlyArray<PickedFile>
  try {
    picked = await pick()
  } catch (error) {
    if (!(error instanceof AccessRefused)) {
      return { attachments: [], error: userFacingErrorText(error, otherwise) }
    }
    explainRefusal(error.access, { ...CAMERA, askable: room.whyCamera ?? CAMERA.askable })
    return { attachments: [], error: null }
  }
  const forget = picked[0]?.forget
  const taken = await attachPicked(picked, room)
  for (const { drop } of picked) await drop?.().catch(() => undefined)
  return { ...taken, ...(forget && { forget }) }
}

export const pickComposerFiles = (room: AttachmentRoom): Promise<PickedAttachments> =>
  pickedBy(() => filePicking.pickFiles(), room, "无法打开文件选择器。")

export const pickComposerMedia = (
  source: MediaWanted["source"],
  room: AttachmentRoom,
  /** The field that the pictures are for, as `photographedField` names it. */
  field: string
): Promise<PickedAttachments> => {
  const wanted = {
    field,
    source,
    videos: takesVideos(room),
    most: freeIn(room)
  }
  return pickedBy(
    () => filePicking.pickMedia(wanted),
    room,
    source === "camera" ? "无法打开相机。" : "无法打开照片图库。"
  )
}
