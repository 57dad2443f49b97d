import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import * as Struct from "effect/Struct"
import { agent } from "./agent/feature.ts"
import { blocks } from "./blocks/feature.ts"
import { capture } from "./capture/feature.ts"
import { cases } from "./cases/feature.ts"
import type { ComputerFeature } from "./computerFeature.ts"
import type { ComputerKind } from "./computerKind.ts"
import { exports } from "./exports/feature.ts"
import { files } from "./files/feature.ts"
import { images } from "./images/feature.ts"
import { orchestration } from "./orchestration/feature.ts"
import { quick } from "./quick/feature.ts"
import { relay } from "./relay/feature.ts"
import { revenue } from "./revenue/feature.ts"
import { reviews } from "./reviews/feature.ts"
import { server } from "./server/feature.ts"
import { sleeping } from "./sleeping/feature.ts"
import { steward } from "./steward/feature.ts"
import { workbench } from "./workbench/feature.ts"

/**
 * All features of the computers. One whose past builds on another's comes after that. Data folders have these names in
 * them, so a name must not change.
 */
export const COMPUTER_FEATURES: Readonly<Record<string, ComputerFeature>> = {
  server,
  files,
  orchestration,
  cases,
  agent,
  blocks,
  exports,
  relay,
  workbench,
  capture,
  revenue,
  steward,
  sleeping,
  quick,
  reviews,
  images
}

const ALL_CAPABILITIES: Partial<ExecutionEnvironmentCapabilities> = Object.assign(
  {},
  ...Object.values(COMPUTER_FEATURES).map(({ capabilities }) => capabilities)
)

/** What such a computer can do. */
export const capabilitiesOf = ({
  capabilities,
  earlier
}: ComputerKind): Partial<ExecutionEnvironmentCapabilities> =>
  capabilities === undefined
    ? ALL_CAPABILITIES
    : { ...Struct.pick(ALL_CAPABILITIES, capabilities), ...earlier }
