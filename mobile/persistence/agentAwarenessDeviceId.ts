import { storedId } from "./storedId"

export const AGENT_AWARENESS_DEVICE_ID_KEY = "veskora.agent-awareness.device-id"

/** By which computers tell this phone from others that look at them. */
export const agentAwarenessDeviceId = storedId(AGENT_AWARENESS_DEVICE_ID_KEY)
