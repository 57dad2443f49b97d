import type { ExecutionEnvironmentDescriptor } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Schema from "effect/Schema"
import { randomUUID } from "node:crypto"
import { mkdirSync } from "node:fs"
import * as path from "node:path"
import { ComputerFaults, FaultSwitches, NO_COMPUTER_FAULTS } from "../faults.ts"
import type { Store } from "../store.ts"
import { Access } from "./access.ts"
import { layOutComputerTables } from "./computerTables.ts"
import type { ComputerKind } from "./computerIdentity.ts"
import { Connections } from "./connections.ts"
import { Documents } from "./documents.ts"
import { Orchestration } from "./orchestration.ts"
import { Settings } from "./settings.ts"

const Identity = Schema.Struct({ environmentId: EnvironmentId, label: Schema.String })

/** One computer with all that it remembers. */
export class Computer {
  readonly kind: ComputerKind
  readonly environmentId: EnvironmentId
  readonly faults = new FaultSwitches<ComputerFaults>(NO_COMPUTER_FAULTS)
  readonly connections = new Connections()
  readonly documents: Documents
  readonly settings: Settings
  readonly access: Access
  readonly orchestration: Orchestration
  /** Everything the computer has on its disk. */
  readonly folder: string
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
    mkdirSync(this.folder, { recursive: true })
  }

  get label(): string {
    return this.#label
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
