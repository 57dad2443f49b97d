import type * as Schema from "effect/Schema"

/** The failures of workspace files carry their message on the wire. If none is given, the default is used. */
export type WithDefaultMessage<Fields extends Schema.Struct.Fields> = Omit<
  Schema.Struct<Fields>["~type.make.in"],
  "message"
> & { readonly message?: string }

/** " in '/case'", or nothing where the path is not known. */
export const quotedAfter = (word: string, path: string | undefined): string =>
  path === undefined ? "" : ` ${word} '${path}'`
