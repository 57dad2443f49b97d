import * as Schema from "effect/Schema"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"

export class MobileCompatDeviceRegistrationError extends Schema.TaggedError<MobileCompatDeviceRegistrationError>()(
  "MobileCompatDeviceRegistrationError",
  { message: Schema.String }
) {}

/** Only success or failure counts: computers differ in what they answer. */
export const WsVeskoraRegisterDeviceRpc = declareRequest(WS_METHODS.veskoraRegisterDevice, {
  payload: Schema.Struct({
    device: Schema.Struct({
      id: Schema.String,
      label: Schema.String,
      platform: Schema.Literals(["ios", "android"]),
      model: Schema.optionalKey(Schema.String),
      features: Schema.optionalKey(Schema.Array(Schema.String))
    })
  }),
  success: Schema.Unknown,
  errors: [MobileCompatDeviceRegistrationError]
})
