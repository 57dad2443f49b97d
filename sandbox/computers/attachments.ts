import type { ClientOrchestrationCommand } from "@quarnix/contracts/orchestration/orchestrationCommands"
import type { ChatAttachment } from "@quarnix/contracts/orchestration/turnInputs"
import {
  isProviderSendTurnSupportedImageMimeType,
  PROVIDER_SEND_TURN_MAX_IMAGE_BYTES
} from "@quarnix/contracts/orchestration/sendTurnLimits"
import { randomUUID } from "node:crypto"
import { mkdirSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import type { Command } from "./commandEvents.ts"
import { Refused } from "./refusal.ts"

/** The bytes that clients send along with their messages. */
export class Attachments {
  readonly #folder: string

  constructor(folder: string) {
    this.#folder = folder
    mkdirSync(folder, { recursive: true })
  }

  /** Takes the bytes out of a command, which is recorded for good. */
  withStoredImages(command: ClientOrchestrationCommand): Command {
    if (command.type !== "thread.turn.start") return command
    const attachments = command.message.attachments.map((attachment): ChatAttachment => {
      if (!("dataUrl" in attachment)) return attachment
      const { dataUrl, ...image } = attachment
      const bytes = Buffer.from(/^data:[^,]*;base64,(.+)$/s.exec(dataUrl)?.[1] ?? "", "base64")
      if (!isProviderSendTurnSupportedImageMimeType(image.mimeType) || bytes.length === 0) {
        throw new Refused("这种图片不能发送。")
      }
      if (bytes.length > PROVIDER_SEND_TURN_MAX_IMAGE_BYTES) throw new Refused("图片太大。")
      const id = randomUUID()
      writeFileSync(path.join(this.#folder, id), bytes)
      return { ...image, id, sizeBytes: bytes.length }
    })
    return { ...command, message: { ...command.message, attachments } }
  }
}
