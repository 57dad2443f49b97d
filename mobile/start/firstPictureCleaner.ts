import * as Effect from "effect/Effect"
import { startStorage } from "../platform/storage/startStorage"

/** The picture may show cases of the removed computer. The first screen makes a new one. */
const clearFirstPicture = () => Effect.sync(startStorage.forget)

export default clearFirstPicture
