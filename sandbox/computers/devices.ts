import type { ExecutionEnvironmentDescriptor } from "@quarnix/contracts/environment/environmentDescriptor"
import type { AuthSessionId } from "@quarnix/contracts/identifiers"
import { WsVeskoraRegisterDeviceRpc } from "@quarnix/contracts/product/deviceRegistration"
import * as Schema from "effect/Schema"
import type { Documents } from "./documents.ts"

const Device = WsVeskoraRegisterDeviceRpc.payloadSchema.fields.device
type Device = typeof Device.Type

const Registered = Schema.Record(Schema.String, Device)
/** Which device each client said that it is. */
const OfSessions = Schema.Record(Schema.String, Schema.String)

/** What a computer gives to its `Devices`. */
interface Owner {
  readonly descriptor: ExecutionEnvironmentDescriptor
  readonly documents: Documents
}

/** The phones that have told a computer what they can deal with. */
export class Devices {
  readonly #computer: Owner
  #registered: typeof Registered.Type
  #ofSessions: typeof OfSessions.Type

  constructor(computer: Owner) {
    const { documents } = computer
    this.#computer = computer
    this.#registered = documents.readOr("devices", Registered, () => ({}))
    this.#ofSessions = documents.readOr("device-sessions", OfSessions, () => ({}))
  }

  register(session: AuthSessionId, device: Device): void {
    this.#registered = { ...this.#registered, [device.id]: device }
    this.#ofSessions = { ...this.#ofSessions, [session]: device.id }
    const { documents } = this.#computer
    documents.write("devices", Registered, this.#registered)
    documents.write("device-sessions", OfSessions, this.#ofSessions)
  }

  /** Whether the phone can draw the cards in replies. */
  drawsCards(session: AuthSessionId): boolean {
    return this.#has(this.#ofSessions[session], "rich-blocks-v1")
  }

  /** Whether the phone keeps quick conversations in step with this computer. */
  syncsConversations(deviceId: string): boolean {
    return this.#has(deviceId, "conv-sync-v2")
  }

  #has(deviceId: string | undefined, feature: string): boolean {
    const { features = [] } = this.#registered[deviceId ?? ""] ?? {}
    // Phones can't tell an older computer what they are able to do. It takes each of them to be able to do all of this.
    return features.includes(feature) || this.#computer.descriptor.capabilities.veskoraDeviceRegister !== true
  }
}
