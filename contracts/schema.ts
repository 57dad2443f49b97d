import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import * as SchemaGetter from "effect/SchemaGetter"
import * as SchemaIssue from "effect/SchemaIssue"
import * as SchemaTransformation from "effect/SchemaTransformation"
import { isPlainlyRead, leavingReadable, quickToRead } from "./quickReading.ts"
import { readableText } from "./readableText.ts"

// How a field may be missing on the wire. These four are different things to a peer:
//   Schema.optionalKey(X)                the key may be absent; null fails
//   Schema.NullOr(X)                     the key is always there; null is a value
//   Schema.optionalKey(Schema.NullOr(X)) both
//   withDefault(X, value)                absent gives the value; null fails; always written
// Computers of the product don't tell absent from null, and are older or newer than the app. One field in another form
// must not cost a lawyer the whole answer, so it counts as missing where it can't be read:
//   absentOrNull(X)                      missing is absent
//   nullOrAbsent(X)                      missing is null
//   orElse(X, value)                     missing is the value
//   TextOrBlank, TextOrNull              a text for people, in whatever form it comes
// Ids, keys and addresses have to be as agreed. Without them there is no entry, and `Entries` leaves it out.
// `Schema.optional` and the `…Nullish…` helpers also accept undefined or null: no wire record uses them.

/** Text without white space at its ends, whichever way it crosses the wire. May be empty. */
export const TrimmedString = Schema.String.pipe(
  Schema.decodeTo(
    Schema.String,
    SchemaTransformation.transform({
      decode: (text: string) => text.trim(),
      encode: (text: string) => text.trim()
    })
  )
)
export type TrimmedString = typeof TrimmedString.Type

/** The filter looks through white space, because values made in memory have not been trimmed yet. */
export const TrimmedNonEmptyString = TrimmedString.check(
  Schema.makeFilter((text: string) => text.trim().length > 0, { expected: "text that is not blank" })
)
export type TrimmedNonEmptyString = typeof TrimmedNonEmptyString.Type

/** Text that is not blank and no longer than this. */
export const textUpTo = (maxLength: number) => TrimmedNonEmptyString.check(Schema.isMaxLength(maxLength))

export const NonNegativeInt = Schema.Int.check(Schema.isGreaterThanOrEqualTo(0))
export type NonNegativeInt = typeof NonNegativeInt.Type

export const PositiveInt = Schema.Int.check(Schema.isGreaterThanOrEqualTo(1))
export type PositiveInt = typeof PositiveInt.Type

/** A TCP port. */
export const PortSchema = Schema.Int.check(Schema.isBetween({ minimum: 1, maximum: 65535 }))
export type PortSchema = typeof PortSchema.Type

/** The ISO 8601 text of an instant in UTC, as writers put it. Its form is not checked on the way in. */
export const IsoDateTime = Schema.String
export type IsoDateTime = typeof IsoDateTime.Type

/** An instant in memory, ISO 8601 text on the wire. Text that is no date-time fails. */
export const UtcDateTime = Schema.DateTimeUtcFromString

/** A span of time in memory, a number of milliseconds on the wire. */
export const DurationMillis = Schema.DurationFromMillis

/** Whatever lies behind a failure, for diagnostics only: any JSON value. */
export const OpaqueFailure = Schema.Defect()

/**
 * An absent key gives the value, in the form in which it would have crossed the wire. The library's own default starts
 * an effect for each field, which is slow.
 */
export const withDefault = <S extends Schema.Constraint>(schema: S, value: NoInfer<S["Encoded"]>) =>
  Schema.optionalKey(Schema.toEncoded(schema)).pipe(
    Schema.decodeTo(schema, {
      decode: SchemaGetter.transformOptional(Option.orElseSome(() => value)),
      encode: SchemaGetter.passthrough()
    })
  )

/** Calls `make` when the value is first needed: there are hundreds, and the app's start would wait for all. */
const later = <A>(make: () => A): (() => A) => {
  let made: { readonly value: A } | undefined
  return () => (made ??= { value: make() }).value
}

const jsonCodec = <A>(schema: Schema.Constraint) =>
  Schema.make<Schema.Codec<A>>(Schema.toCodecJson(schema).ast)

/** Whether the schema reads the value. */
export const reads = (schema: Schema.Constraint) => {
  const isPlain = isPlainlyRead(schema)
  const decode = later(() => Schema.decodeUnknownOption(jsonCodec(schema)))
  return (value: unknown): boolean => isPlain(value) || Option.isSome(decode()(value))
}

/** A field that may come in any form. What the schema can't read, null and a missing key are first changed by `mend`. */
const lenient = <S extends Schema.Constraint>(
  schema: S,
  mend: (given: Option.Option<unknown>) => Option.Option<S["Encoded"]>
) =>
  Schema.optionalKey(Schema.Unknown).pipe(
    Schema.decodeTo(schema, {
      decode: leavingReadable(SchemaGetter.transformOptional(mend)),
      encode: SchemaGetter.passthrough({ strict: false })
    })
  )

/** For answers only, because a computer may refuse a null in a request. A field that is null or can't be read becomes absent. */
export const absentOrNull = <S extends Schema.Constraint>(schema: S) => {
  const isRead = reads(schema)
  return lenient(
    Schema.optionalKey(schema),
    Option.filter((value): value is S["Encoded"] => value !== null && isRead(value))
  )
}

/** For answers only, like `absentOrNull`. A field that is missing or can't be read becomes null. */
export const nullOrAbsent = <S extends Schema.Constraint>(schema: S) => {
  const isRead = reads(schema)
  return lenient(Schema.NullOr(schema), (given) =>
    Option.some(Option.getOrNull(Option.filter(given, isRead)) as S["Encoded"] | null)
  )
}

const textOf = (value: unknown): string | null =>
  typeof value === "string" ? value : (readableText(value) ?? null)

/** A text for people, in answers only. A missing one becomes blank, and screens say something in its place. */
export const TextOrBlank = lenient(Schema.String, (given) =>
  Option.some(textOf(Option.getOrNull(given)) ?? "")
)

/** Like `TextOrBlank`, for a text that is often missing: it becomes null. */
export const TextOrNull = lenient(Schema.NullOr(Schema.String), (given) =>
  Option.some(textOf(Option.getOrNull(given)))
)

/** Like `TextOrNull`, for a key that may be left out in memory, too. */
export const OptionalText = lenient(Schema.optionalKey(Schema.NullOr(Schema.String)), Option.map(textOf))

/** For answers only. A field that is missing or can't be read gets this value. */
export const orElse = <S extends Schema.Constraint>(schema: S, value: NoInfer<S["Encoded"]>) => {
  const isRead = reads(schema)
  return lenient(schema, (given) =>
    Option.some(Option.getOrElse(Option.filter(given, isRead), () => value) as S["Encoded"])
  )
}

/** For answers only. An absent part stays absent; one that can't be read becomes null. */
export const OptionalPart = <S extends Schema.Constraint>(schema: S) => {
  const isRead = reads(schema)
  return lenient(
    Schema.optionalKey(Schema.NullOr(schema)),
    Option.map((value): S["Encoded"] | null => (isRead(value) ? (value as S["Encoded"]) : null))
  )
}

/** A list in `withEntries` that may be absent or null. An unreadable entry does not make the whole list absent. */
export const OptionalEntries = <S extends Schema.Constraint>(item: S) =>
  Schema.optionalKey(Schema.NullOr(Schema.Array(Schema.toEncoded(item)))).pipe(
    Schema.decodeTo(Schema.optionalKey(Schema.Array(item)), {
      decode: SchemaGetter.transformOptional(Option.filter((list) => list !== null)),
      encode: SchemaGetter.passthrough({ strict: false })
    })
  )

/** Gives the entries of a list that can be read, encoded again by their schema. The others are left out. */
export const readableEntries = (schema: Schema.Constraint) => {
  const rewrite = rewritten(schema)
  return (list: unknown): ReadonlyArray<unknown> =>
    Array.isArray(list) ? list.flatMap((entry: unknown) => Option.toArray(rewrite(entry))) : []
}

/** Decodes a value and encodes it again by its schema. None where it can't be read. */
const rewritten = (schema: Schema.Constraint) => {
  const decode = later(() => Schema.decodeUnknownOption(jsonCodec(schema)))
  const encode = later(() => Schema.encodeUnknownOption(jsonCodec(schema)))
  return (value: unknown): Option.Option<unknown> => Option.flatMap(decode()(value), encode())
}

const issueOf = <A>(result: Result.Result<A, Schema.SchemaError>) =>
  Effect.fromResult(Result.mapError(result, (error) => error.issue))

/** Reads a record by its schema. Only if that fails, `mend` changes the record, and it is read once more. */
const orMended = <Fields extends Schema.Struct.Fields>(
  schema: Schema.Struct<Fields>,
  mend: (given: Readonly<Record<string, unknown>>) => unknown
) => {
  type Held = Schema.Struct<Fields>["Type"]
  const decode = later(() => Schema.decodeUnknownResult(jsonCodec<Held>(schema)))
  const encode = later(() => Schema.encodeUnknownResult(jsonCodec<Held>(schema)))
  const tolerant = Schema.Unknown.pipe(
    // `Any`, because `decode` below checks the value already. A second check would take as long as the first.
    Schema.decodeTo(Schema.Any as unknown as Schema.Codec<Held>, {
      decode: SchemaGetter.transformEffect((given: unknown) => {
        const read = decode()(given)
        const isMended = Result.isFailure(read) && typeof given === "object" && given !== null
        return issueOf(isMended ? decode()(mend({ ...given })) : read)
      }),
      encode: SchemaGetter.transformEffect((held: Held) => issueOf(encode()(held)))
    })
  )
  return quickToRead(tolerant, schema) as unknown as Schema.Codec<Held, Schema.Struct<Fields>["Encoded"]>
}

/**
 * Reads a record even if some of its fields have another form than agreed. Each of those fields is left out if it is
 * optional, and otherwise replaced by what `instead` makes of the record.
 */
export const mended = <Fields extends Schema.Struct.Fields>(
  schema: Schema.Struct<Fields>,
  instead: { readonly [Name in keyof Fields]?: (given: Readonly<Record<string, unknown>>) => unknown }
) => {
  const fields = Object.entries(schema.fields).map(
    ([name, field]) => [name, reads(Schema.Struct({ [name]: field }))] as const
  )
  return orMended(schema, (given) => {
    const record: Record<string, unknown> = { ...given }
    for (const [name, isRead] of fields) {
      if (isRead(record)) continue
      delete record[name]
      if (!isRead(record)) record[name] = instead[name]?.(given)
    }
    return record
  })
}

/** How many entries of an answer's lists could not be read. Absent where all were. */
export const LEFT_OUT = { leftOut: Schema.optionalKey(Schema.Finite) }

/**
 * An answer with lists, whose entries have the schemas in `lists`. An entry that can't be read does not fail the answer:
 * it is left out, and counted in `leftOut`. As long as all can be read, none is looked at twice.
 */
export const withEntries = <Fields extends Schema.Struct.Fields & typeof LEFT_OUT>(
  schema: Schema.Struct<Fields>,
  lists: { readonly [Name in keyof Fields]?: Schema.Constraint }
) => {
  const readers = Object.entries(lists).map(
    ([name, item]) => [name, readableEntries(item as Schema.Constraint)] as const
  )
  return orMended(schema, (given) => {
    const answer: Record<string, unknown> = { ...given }
    let leftOut = typeof given["leftOut"] === "number" ? given["leftOut"] : 0
    for (const [name, readable] of readers) {
      const list = given[name]
      if (!Array.isArray(list)) continue
      const read = readable(list)
      leftOut += list.length - read.length
      answer[name] = read
    }
    return leftOut === 0 ? answer : { ...answer, leftOut }
  })
}

/**
 * A value or none under a key that is always there: an `Option` in memory, `{ _tag: "Some", value }` or
 * `{ _tag: "None" }` on the wire. `Schema.Option` alone is no JSON before it is turned into a codec.
 */
export const OptionValue = <S extends Schema.Constraint>(schema: S) =>
  Schema.toCodecJson(Schema.Option(schema))

/** For values that a newer peer may send: what X refuses, null included, becomes absent. */
export const ForwardCompatibleOptional = <S extends Schema.Constraint>(schema: S) =>
  Schema.catchDecoding<Schema.optionalKey<S>>(() => Effect.succeedNone)(Schema.optionalKey(schema))

/** What X refuses becomes null. The key itself is required. */
export const ForwardCompatibleNullable = <S extends Schema.Constraint>(schema: S) =>
  Schema.catchDecoding<Schema.NullOr<S>>(() => Effect.succeed(Option.some(null)))(Schema.NullOr(schema))

/** Items that X refuses are dropped. Checks added to the list see what remains. */
export const ForwardCompatibleArray = <S extends Schema.ConstraintCodec<unknown, unknown>>(item: S) => {
  const decodeItem = Schema.decodeUnknownOption(item)
  const encodeItems = Schema.encodeUnknownResult(Schema.Array(item))
  return Schema.Array(Schema.Unknown).pipe(
    Schema.decodeTo(Schema.Array(Schema.toType(item)), {
      decode: SchemaGetter.transform((items: ReadonlyArray<unknown>) =>
        items.flatMap((value) => Option.toArray(decodeItem(value)))
      ),
      encode: SchemaGetter.transformEffect((items: ReadonlyArray<S["Type"]>) =>
        Effect.fromResult(Result.mapError(encodeItems(items), (error) => error.issue))
      )
    })
  )
}

const refuseOverflow = <A>(effect: Effect.Effect<A, SchemaIssue.Issue>) =>
  Effect.catchDefect(effect, (defect) =>
    defect instanceof RangeError
      ? Effect.fail(new SchemaIssue.InvalidValue({ message: "Nested too deeply" }))
      : Effect.die(defect)
  )

/**
 * For every schema that contains itself. A value that is nested too deeply for the stack then fails like any other bad
 * value, instead of ending the app. How deep that is differs between engines, so no fixed depth would do.
 */
export const Tree = <S extends Schema.ConstraintCodec<unknown, unknown>>(schema: S) => {
  const read = Schema.middlewareDecoding<S, never>(refuseOverflow)(schema)
  return Schema.middlewareEncoding<typeof read, never>(refuseOverflow)(read)
}
