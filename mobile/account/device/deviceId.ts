import { runtime } from "../../persistence/runtime"
import { storedId } from "../../persistence/storedId"

const deviceId = storedId("veskora.account.device-id")

/** The id of this device: the same for every account, for as long as the app stays installed. */
export const getDeviceId = (): Promise<string> => runtime.runPromise(deviceId)
