import * as Schema from "effect/Schema"

/**
 * A text for readers of the published JSON Schema, such as an agent that chooses a tool. It has to stand on the wire
 * form: on a type that trims or converts, `annotate` would keep it out of what is published.
 */
export const described = <S extends Schema.Top>(description: string, schema: S): S["Rebuild"] =>
  schema.pipe(Schema.annotateEncoded<S>({ description }))

/** An optional field whose text says more than that of its value. */
export const describedField = <S extends Schema.Top>(description: string, schema: S) =>
  Schema.flip(Schema.flip(Schema.optionalKey(schema)).annotateKey({ description }))
