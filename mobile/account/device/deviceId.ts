import { runtime } from "../../persistence/runtime"
import { storedId } from "../../persistence/storedId"

const deviceId = storedId("veskora.account.device-id")

/** The same for every account and for as long as the app stays installed. */
export const getDeviceId = (): Promise<string> => runtime.runPromise(deviceId)
