import type { ExecutionEnvironmentDescriptor } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type {
  ClientOrchestrationCommand,
  DispatchResult
} from "@quarnix/contracts/orchestration/orchestrationCommands"
import * as Schema from "effect/Schema"
import { randomUUID } from "node:crypto"
import * as path from "node:path"
import { ComputerFaults, FaultSwitches, NO_COMPUTER_FAULTS } from "../faults.ts"
import type { Store } from "../store.ts"
import { Access } from "./access.ts"
import { ClientActivity } from "./clientActivity.ts"
import type { ComputerKind } from "./computerIdentity.ts"
import { layOutComputerTables } from "./computerTables.ts"
import { Documents } from "./documents.ts"
import { Attachments } from "./files/attachments.ts"
import { CaseFolders } from "./files/caseFolders.ts"
import { SignedAddresses } from "./files/signedAddresses.ts"
import { commandEvents } from "./orchestration/commandEvents.ts"
import { Orchestration } from "./orchestration/orchestration.ts"
import { TurnDiffs } from "./orchestration/turnDiffs.ts"
import { Refused } from "./refusal.ts"
import { Settings } from "./settings.ts"
import { Connections } from "./socket/connections.ts"
import { isCommandOffered, NOT_OFFERED } from "./socket/methodRules.ts"
import { OpenStreams } from "./socket/openStreams.ts"

const Identity = Schema.Struct({ environmentId: EnvironmentId, label: Schema.String })

/** One computer with all that it remembers. */
export class Computer {
  readonly kind: ComputerKind
  readonly environmentId: EnvironmentId
  readonly faults = new FaultSwitches<ComputerFaults>(NO_COMPUTER_FAULTS)
  readonly connections = new Connections()
  readonly streams = new OpenStreams()
  readonly activity = new ClientActivity()
  readonly documents: Documents
  readonly settings: Settings
  readonly access: Access
  readonly orchestration: Orchestration
  /** Everything the computer has on its disk. */
  readonly folder: string
  /** Cases lie in one folder, so that nobody can have the rest of this machine served as a case. */
  readonly caseFolders: CaseFolders
  readonly attachments: Attachments
  readonly addresses = new SignedAddresses()
  readonly turnDiffs: TurnDiffs
  readonly startedAt = new Date().toISOString()
  awake = true
  #label: string

  constructor(store: Store, dataFolder: string, kind: ComputerKind) {
    layOutComputerTables(store)
    this.kind = kind
    this.documents = new Documents(store, kind.key)
    const identity = this.documents.readOr("identity", Identity, () => ({
      environmentId: EnvironmentId.make(randomUUID()),
      label: kind.label
    }))
    this.environmentId = identity.environmentId
    this.#label = identity.label
    this.settings = new Settings(this.documents)
    this.access = new Access(store, kind.key)
    this.orchestration = new Orchestration(store, kind.key)
    this.folder = path.join(dataFolder, "computers", kind.key)
    this.caseFolders = new CaseFolders(path.join(this.folder, "案件"))
    this.attachments = new Attachments(path.join(this.folder, "附件"))
    this.turnDiffs = new TurnDiffs(this.documents)
  }

  get label(): string {
    return this.#label
  }

  /** Carries out a command, once however often it is sent. Throws a refusal where it cannot be carried out. */
  dispatch(sent: ClientOrchestrationCommand): DispatchResult {
    const known = this.orchestration.receiptOf(sent.commandId)
    if (known !== undefined) return { sequence: known }
    if (!isCommandOffered(sent, this.descriptor.capabilities)) throw new Refused(NOT_OFFERED)
    const command = this.attachments.withStoredImages(sent)
    const now = new Date().toISOString()
    const events = commandEvents(command, {
      orchestration: this.orchestration,
      caseFolders: this.caseFolders,
      now
    })
    return { sequence: this.orchestration.record(events, { commandId: command.commandId, at: now }) }
  }

  rename(label: string): void {
    this.#label = label
    this.documents.write("identity", Identity, { environmentId: this.environmentId, label })
  }

  /** What the computer says about itself, true or not. */
  get descriptor(): ExecutionEnvironmentDescriptor {
    const { reportedEnvironmentId, capabilitiesOff } = this.faults.now
    const { capabilities, platform, serverVersion } = this.kind
    const on = Object.entries(capabilities).filter(([key]) => !capabilitiesOff.includes(key))
    return {
      environmentId:
        reportedEnvironmentId === null ? this.environmentId : EnvironmentId.make(reportedEnvironmentId),
      label: this.#label,
      platform,
      serverVersion,
      capabilities: { repositoryIdentity: false, ...Object.fromEntries(on) }
    }
  }
}
