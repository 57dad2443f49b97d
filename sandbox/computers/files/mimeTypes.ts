import * as Mime from "effect/http/Mime"
import * as Option from "effect/Option"

/** By the ending of the name. An unknown one means plain bytes. */
export const mimeTypeOf = (name: string): string =>
  Option.getOrElse(Mime.getType(name), () => "application/octet-stream")
