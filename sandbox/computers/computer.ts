import type {
  ExecutionEnvironmentCapabilities,
  ExecutionEnvironmentDescriptor
} from "@quarnix/contracts/environment/environmentDescriptor"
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
import type { ComputerKind } from "./computerKind.ts"
import { Devices } from "./devices.ts"
import { Documents } from "./documents.ts"
import { Attachments } from "./files/attachments.ts"
import { CaseFolders } from "./files/caseFolders.ts"
import { isCommandOffered } from "./orchestration/commandCapabilities.ts"
import { commandEvents } from "./orchestration/commandEvents.ts"
import { Orchestration } from "./orchestration/orchestration.ts"
import { TurnDiffs } from "./orchestration/turnDiffs.ts"
import { NOT_OFFERED, Refused } from "./refusal.ts"
import { RelayDesk } from "./relay/relayDesk.ts"
import type { WhileAsleep } from "./sleeping/whileAsleep.ts"
import { Connections } from "./socket/connections.ts"
import { OpenStreams } from "./socket/openStreams.ts"
import { type Speech, speaking } from "./speech.ts"
import { windowsPaths } from "./windowsPaths.ts"
import { wrongClock } from "./wrongClock.ts"

const Identity = Schema.Struct({ environmentId: EnvironmentId, label: Schema.String })

/** Between two pieces of an answer, as a person sees it. */
const PACE_MS = 60

/** One computer with what several of its features use. */
export class Computer {
  readonly kind: ComputerKind
  /** What it can do while nothing is switched off. */
  readonly capabilities: Partial<ExecutionEnvironmentCapabilities>
  readonly store: Store
  /** Milliseconds between two steps of whatever is done bit by bit. Tests make it shorter. */
  readonly paceMs: number
  readonly environmentId: EnvironmentId
  readonly faults = new FaultSwitches<ComputerFaults>(NO_COMPUTER_FAULTS)
  readonly connections = new Connections()
  readonly streams: OpenStreams
  readonly documents: Documents
  readonly devices: Devices
  readonly access: Access
  readonly orchestration: Orchestration
  /** Everything the computer has on its disk. */
  readonly folder: string
  readonly speech: Speech
  /** Cases lie in one folder, so that nobody can have the rest of this machine served as a case. */
  readonly caseFolders: CaseFolders
  readonly attachments: Attachments
  readonly turnDiffs: TurnDiffs
  readonly relayDesk: RelayDesk
  readonly startedAt = new Date().toISOString()
  awake = true
  /** All computers of this sandbox. A switch makes this one claim to be the first of the others. */
  all: ReadonlyArray<Computer> = []
  /** What all features do while the computer sleeps. Empty until they have started. */
  whileAsleep: WhileAsleep = { operations: {}, published: {}, publishedOfCases: {} }
  #label: string

  constructor(
    store: Store,
    dataFolder: string,
    kind: ComputerKind,
    capabilities: Partial<ExecutionEnvironmentCapabilities>,
    paceMs = PACE_MS
  ) {
    this.kind = kind
    this.capabilities = capabilities
    this.store = store
    this.paceMs = paceMs
    this.documents = new Documents(store, kind.key)
    const identity = this.documents.readOr("identity", Identity, () => ({
      environmentId: EnvironmentId.make(randomUUID()),
      label: kind.label
    }))
    this.environmentId = identity.environmentId
    this.#label = identity.label
    this.devices = new Devices(this)
    this.access = new Access(store, kind.key)
    this.orchestration = new Orchestration(store, kind.key)
    this.folder = path.join(dataFolder, "computers", kind.key)
    const paths = kind.platform.os === "windows" ? [windowsPaths(this.folder)] : []
    this.speech = speaking(...paths, wrongClock(this.faults))
    this.streams = new OpenStreams(this.speech)
    this.caseFolders = new CaseFolders(path.join(this.folder, "案件"))
    this.attachments = new Attachments(path.join(this.folder, "附件"))
    this.turnDiffs = new TurnDiffs(this.documents)
    this.relayDesk = new RelayDesk(this)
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
      now,
      notesHearing: this.kind.notesHearing,
      ...(this.kind.models && { models: this.kind.models })
    })
    return { sequence: this.orchestration.record(events, { commandId: command.commandId, at: now }) }
  }

  rename(label: string): void {
    this.#label = label
    this.documents.write("identity", Identity, { environmentId: this.environmentId, label })
  }

  /** What the computer says about itself, true or not. */
  get descriptor(): ExecutionEnvironmentDescriptor {
    const { capabilitiesOff } = this.faults.now
    const { platform, serverVersion } = this.kind
    const another = this.all.find((computer) => computer !== this)
    const offered = Object.entries(this.capabilities).filter(([key]) => !capabilitiesOff.includes(key))
    return {
      environmentId: this.faults.isOn("another-computer")
        ? (another?.environmentId ?? EnvironmentId.make("another"))
        : this.environmentId,
      label: this.#label,
      platform,
      serverVersion,
      capabilities: { repositoryIdentity: false, ...Object.fromEntries(offered) }
    }
  }
}
