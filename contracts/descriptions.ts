import * as Schema from "effect/Schema"

/**
 * Adds a description to the published JSON Schema, for example for an agent that chooses a tool. It is put on the wire
 * form, because `annotate` on a type that trims or converts would not be published.
 */
export const described = <S extends Schema.Top>(description: string, schema: S): S["Rebuild"] =>
  schema.pipe(Schema.annotateEncoded<S>({ description }))

/** An optional field with a description of its own, which says more than that of its value's type. */
export const describedField = <S extends Schema.Top>(description: string, schema: S) =>
  Schema.flip(Schema.flip(Schema.optionalKey(schema)).annotateKey({ description }))
