import { storedId } from "./storedId"

export const AGENT_AWARENESS_DEVICE_ID_KEY = "veskora.agent-awareness.device-id"

/** The id by which a computer tells this phone from others that follow the work on it. */
export const agentAwarenessDeviceId = storedId(AGENT_AWARENESS_DEVICE_ID_KEY)
