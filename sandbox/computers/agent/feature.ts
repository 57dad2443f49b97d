import type { ComputerFeature } from "../computerFeature.ts"
import { startAgent } from "./agent.ts"

/** Answers what is asked in conversations. */
export const agent: ComputerFeature = { start: (computer) => ({ work: startAgent(computer) }) }
