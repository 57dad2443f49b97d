import type { ClientOrchestrationCommand } from "@quarnix/contracts/orchestration/orchestrationCommands"
import {
  isProviderSendTurnSupportedImageMimeType,
  PROVIDER_SEND_TURN_MAX_FILE_BYTES,
  PROVIDER_SEND_TURN_MAX_IMAGE_BYTES
} from "@quarnix/contracts/orchestration/sendTurnLimits"
import type { ChatAttachment } from "@quarnix/contracts/orchestration/turnInputs"
import {
  VeskoraAttachmentError,
  type VeskoraAttachmentErrorReason,
  VeskoraAttachmentRef
} from "@quarnix/contracts/product/attachmentChunks"
import * as Schema from "effect/Schema"
import { createHash, randomUUID } from "node:crypto"
import {
  appendFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync
} from "node:fs"
import * as path from "node:path"
import type { Command } from "../orchestration/commandEvents.ts"
import { Refused } from "../refusal.ts"
import { CHUNK_BYTES } from "./fileChunk.ts"

/** What a client says of a file before it sends the bytes. */
export interface Announced {
  readonly name: string
  readonly mimeType: string
  readonly sizeBytes: number
}

interface Upload extends Announced {
  readonly sha256: string
  chunks: number
  receivedBytes: number
}

const MESSAGES: Record<VeskoraAttachmentErrorReason, string> = {
  bad_request: "附件数据不完整。",
  unsupported_type: "不支持这种文件。",
  too_large: "附件太大。",
  busy: "电脑正忙，请稍后再试。",
  out_of_order: "附件的顺序不对，请重新上传。",
  checksum_mismatch: "附件在传输中损坏，请重新上传。",
  not_found: "找不到这个附件。",
  expired: "上传已过期，请重新上传。",
  failed: "附件处理失败。"
}

const failure = (reason: VeskoraAttachmentErrorReason) =>
  new VeskoraAttachmentError({ reason, message: MESSAGES[reason] })

/** What the computer says that it takes along with a message. */
export const ACCEPTED_EXTENSIONS =
  "pdf doc docx xls xlsx ppt pptx txt md csv png jpg jpeg webp gif mp3 m4a mp4 zip".split(" ")

/** A review also reads photographs as some phones store them. */
const isAccepted = (name: string) =>
  [...ACCEPTED_EXTENSIONS, "heic"].includes(path.extname(name).slice(1).toLowerCase())

const typeOf = ({ mimeType }: Announced) =>
  isProviderSendTurnSupportedImageMimeType(mimeType) ? "image" : "file"

/** The files that clients send along with their messages. Each lies beside a note of what it is. */
export class Attachments {
  readonly #folder: string
  /** How often the status of each is still "processing". Infinity for one that cannot be read. */
  readonly #beingRead = new Map<string, number>()
  /** Those that are under way. Their clients begin again after a restart. */
  readonly #uploads = new Map<string, Upload>()

  constructor(folder: string) {
    this.#folder = folder
    mkdirSync(folder, { recursive: true })
  }

  /** Throws unless the id is one of ours: it becomes part of a path. */
  fileOf(id: string): string {
    if (!/^[\w-]{1,128}$/.test(id)) throw failure("not_found")
    return path.join(this.#folder, id)
  }

  find(id: string): VeskoraAttachmentRef {
    const note = `${this.fileOf(id)}.json`
    if (!existsSync(note)) throw failure("not_found")
    return Schema.decodeUnknownSync(VeskoraAttachmentRef)(JSON.parse(readFileSync(note, "utf8")))
  }

  store(announced: Announced, bytes: Uint8Array, id: string = randomUUID()): VeskoraAttachmentRef {
    if (bytes.length !== announced.sizeBytes) throw failure("bad_request")
    writeFileSync(this.fileOf(id), bytes)
    return this.#note(announced, id)
  }

  /** `questions`: how often a client asks for the status before the file is read. */
  beginReading(id: string, questions: number): "ready" | "processing" {
    if (questions === 0) return "ready"
    this.#beingRead.set(id, questions)
    return "processing"
  }

  statusOf(id: string): "ready" | "processing" | "failed" {
    const left = this.#beingRead.get(this.find(id).id) ?? 0
    if (left === Infinity) return "failed"
    if (left === 0) return "ready"
    this.#beingRead.set(id, left - 1)
    return "processing"
  }

  delete(id: string): void {
    for (const file of [this.fileOf(id), `${this.fileOf(id)}.json`]) rmSync(file, { force: true })
  }

  begin({ name, mimeType, sizeBytes, sha256 }: Announced & { readonly sha256: string }) {
    if (sizeBytes > PROVIDER_SEND_TURN_MAX_FILE_BYTES) throw failure("too_large")
    if (!isAccepted(name)) throw failure("unsupported_type")
    const uploadId = randomUUID()
    this.#uploads.set(uploadId, { name, mimeType, sizeBytes, sha256, chunks: 0, receivedBytes: 0 })
    writeFileSync(this.#partOf(uploadId), "")
    return { uploadId, chunkBytes: CHUNK_BYTES }
  }

  append(uploadId: string, index: number, data: string) {
    const upload = this.#uploadOf(uploadId)
    // The answer to the last chunk may have been lost on its way.
    if (index === upload.chunks - 1) return { receivedBytes: upload.receivedBytes }
    if (index !== upload.chunks) throw failure("out_of_order")
    const bytes = Buffer.from(data, "base64url")
    if (bytes.length > CHUNK_BYTES || upload.receivedBytes + bytes.length > upload.sizeBytes) {
      throw failure("too_large")
    }
    appendFileSync(this.#partOf(uploadId), bytes)
    upload.chunks++
    upload.receivedBytes += bytes.length
    return { receivedBytes: upload.receivedBytes }
  }

  commit(uploadId: string): VeskoraAttachmentRef {
    const upload = this.#uploadOf(uploadId)
    const part = this.#partOf(uploadId)
    const sha256 = createHash("sha256").update(readFileSync(part)).digest("hex")
    if (upload.receivedBytes !== upload.sizeBytes || sha256 !== upload.sha256) {
      throw failure("checksum_mismatch")
    }
    const id = randomUUID()
    renameSync(part, this.fileOf(id))
    this.#uploads.delete(uploadId)
    return this.#note(upload, id)
  }

  giveUp(uploadId: string): void {
    if (this.#uploads.delete(uploadId)) rmSync(this.#partOf(uploadId), { force: true })
  }

  /** Takes the bytes out of a command, which is recorded for good. Refuses files that never came. */
  withStoredImages(command: ClientOrchestrationCommand): Command {
    if (command.type === "thread.user-input.respond") {
      for (const files of Object.values(command.attachmentsByQuestionId ?? {})) files.forEach(this.#check)
    }
    if (command.type !== "thread.turn.start") return command
    const attachments = command.message.attachments.map((attachment): ChatAttachment => {
      if (!("dataUrl" in attachment)) return this.#check(attachment)
      const { dataUrl, ...image } = attachment
      const bytes = Buffer.from(/^data:[^,]*;base64,(.+)$/s.exec(dataUrl)?.[1] ?? "", "base64")
      if (typeOf(image) !== "image" || bytes.length === 0) throw new Refused("这种图片不能发送。")
      if (bytes.length > PROVIDER_SEND_TURN_MAX_IMAGE_BYTES) throw new Refused("图片太大。")
      const { id, sizeBytes } = this.store({ ...image, sizeBytes: bytes.length }, bytes)
      return { ...image, id, sizeBytes }
    })
    return { ...command, message: { ...command.message, attachments } }
  }

  readonly #check = (named: ChatAttachment): ChatAttachment => {
    const note = `${this.fileOf(named.id)}.json`
    const stored = existsSync(note) ? this.find(named.id) : undefined
    if (stored?.type === named.type && stored.sizeBytes === named.sizeBytes) return named
    throw new Refused(MESSAGES.not_found)
  }

  #note({ name, mimeType, sizeBytes }: Announced, id: string): VeskoraAttachmentRef {
    const attachment = { type: typeOf({ name, mimeType, sizeBytes }), id, name, mimeType, sizeBytes } as const
    writeFileSync(`${this.fileOf(id)}.json`, JSON.stringify(attachment))
    return attachment
  }

  #partOf(uploadId: string): string {
    return path.join(this.#folder, `${uploadId}.part`)
  }

  #uploadOf(uploadId: string): Upload {
    const upload = this.#uploads.get(uploadId)
    if (upload === undefined) throw failure("expired")
    return upload
  }
}
