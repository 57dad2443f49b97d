import * as Effect from "effect/Effect"
import { memoize } from "effect/Function"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import * as SchemaCompiler from "effect/schema/SchemaCompiler"
import * as SchemaAST from "effect/SchemaAST"
import * as SchemaParser from "effect/SchemaParser"

// A fast way to decode what computers send all the time: the whole list with every connection, and an event for every word
// that an agent writes. The library's general parser is too slow for that on a phone. The readers here know only plain
// values, and leave everything else to the library.

const UNSURE = SchemaCompiler.invalid
const ABSENT = SchemaCompiler.missing

const USUAL: SchemaAST.ParseOptions = {}

/** Gives what the library would give, or `UNSURE` to leave it to the library. Only a record's field can be `ABSENT`. */
type Read = (value: unknown) => unknown

const libraryRead = (ast: SchemaAST.AST): Read => {
  const decode = Schema.decodeUnknownOption(Schema.make<Schema.ConstraintDecoder<unknown>>(ast))
  return (value) => Option.getOrElse(decode(value), () => UNSURE)
}

const readField = (field: SchemaAST.PropertySignature) => {
  const { name, type } = field
  let whenAbsent: unknown
  return {
    name,
    read: readerOf(type),
    /** What the library makes of a record without this field. That is always the same, so the library is asked once. */
    whenAbsent: () => {
      if (whenAbsent === undefined) {
        const record = libraryRead(new SchemaAST.Objects([field], []))({})
        if (typeof record !== "object" || record === null) whenAbsent = UNSURE
        else whenAbsent = name in record ? (record as never)[name] : ABSENT
      }
      return whenAbsent
    }
  }
}

const readRecord = ({ propertySignatures }: SchemaAST.Objects): Read => {
  const fields = propertySignatures.map(readField)
  return (value) => {
    if (typeof value !== "object" || value === null || Array.isArray(value)) return UNSURE
    const record: Record<PropertyKey, unknown> = {}
    for (const { name, read, whenAbsent } of fields) {
      const held = name in value ? read((value as never)[name]) : whenAbsent()
      if (held === UNSURE) return UNSURE
      if (held !== ABSENT) record[name] = held
    }
    return record
  }
}

const readList = (item: SchemaAST.AST): Read => {
  const read = readerOf(item)
  return (value) => {
    if (!Array.isArray(value)) return UNSURE
    const list = value.map((entry) => read(entry))
    return list.includes(UNSURE) || list.includes(ABSENT) ? UNSURE : list
  }
}

/** The first member that fits a value counts, so only the first is tried here. The library tries the others. */
const readUnion = ({ types }: SchemaAST.Union): Read => {
  const literals = new Set(
    types.flatMap((type) => (type._tag === "Literal" && type.encoding === undefined ? [type.literal] : []))
  )
  if (literals.size === types.length) return (value) => (literals.has(value as never) ? value : UNSURE)
  const read = readerOf(types[0]!)
  const mayBeNull = types.some(({ _tag }) => _tag === "Null")
  return (value) => (value === null && mayBeNull ? null : read(value))
}

const MOST_LEVELS = 20

const isPlainJson = (value: unknown, levels = MOST_LEVELS): boolean => {
  if (typeof value === "string" || typeof value === "boolean" || value === null) return true
  if (typeof value !== "object") return Number.isFinite(value)
  if (levels === 0) return false
  if (Array.isArray(value)) return value.every((each) => isPlainJson(each, levels - 1))
  if (Object.getPrototypeOf(value) !== Object.prototype) return false
  for (const key in value) if (!isPlainJson((value as never)[key], levels - 1)) return false
  return true
}

/** Reads a field of any form: plain JSON is taken as it is. */
const readOpen = (ast: SchemaAST.AST): Read => {
  const readOther = libraryRead(ast)
  return (value) => (isPlainJson(value) ? value : readOther(value))
}

/** Reads a value that already has its form in memory. Undefined for schemas that only the library can read. */
const readHeld = (ast: SchemaAST.AST): Read | undefined => {
  if ("encodingChecks" in ast && ast.encodingChecks !== undefined) return undefined
  switch (ast._tag) {
    case "Unknown":
      return (value) => value
    case "Declaration":
      return ast.annotations === Schema.Json.ast.annotations ? readOpen(ast) : undefined
    case "String":
      return (value) => (typeof value === "string" ? value : UNSURE)
    case "Number":
      return (value) => (typeof value === "number" ? value : UNSURE)
    case "Boolean":
      return (value) => (typeof value === "boolean" ? value : UNSURE)
    case "Literal":
      return (value) => (value === ast.literal ? value : UNSURE)
    case "Union":
      return ast.options?.mode === "oneOf" ? undefined : readUnion(ast)
    case "Objects":
      return ast.indexSignatures.length === 0 ? readRecord(ast) : undefined
    case "Arrays":
      return ast.elements.length === 0 && ast.rest.length === 1 ? readList(ast.rest[0]!) : undefined
    default:
      return undefined
  }
}

const leavesReadable = new WeakSet<object>()

/** Marks a step that leaves a value alone if the next form can already be read from it. Null may still be changed. */
export const leavingReadable = <Getter extends object>(getter: Getter): Getter => {
  leavesReadable.add(getter)
  return getter
}

/** Reads a value that has to be converted first: `next` reads what the conversion gives. */
const readStep = ({ transformation }: SchemaAST.Link, next: Read): Read | undefined => {
  const getter = transformation._tag === "Transformation" ? transformation.decode : undefined
  switch (getter?._tag) {
    case "Passthrough":
      return next
    case "Transform":
      return (value) => next(getter.transform(value))
    case "TransformOptional": {
      const readChanged: Read = (value) =>
        Option.match(getter.transform(Option.some(value)), { onNone: () => ABSENT, onSome: next })
      if (!leavesReadable.has(getter)) return readChanged
      return (value) => {
        const held = value === null ? UNSURE : next(value)
        return held === UNSURE ? readChanged(value) : held
      }
    }
    default:
      return undefined
  }
}

const filtersOf = (checks: SchemaAST.Checks): ReadonlyArray<SchemaAST.Filter<unknown>> =>
  checks.flatMap((check) => (check._tag === "FilterGroup" ? filtersOf(check.checks) : [check]))

const readerOf = memoize((ast: SchemaAST.AST): Read => {
  const held = readHeld(ast)
  if (held === undefined) return libraryRead(ast)
  const filters = ast.checks && filtersOf(ast.checks)
  let read: Read =
    filters === undefined
      ? held
      : (value) => {
          const result = held(value)
          if (result === UNSURE) return UNSURE
          for (const filter of filters) if (filter.run(result, ast, USUAL) !== undefined) return UNSURE
          return result
        }
  for (const link of ast.encoding ?? []) {
    const [readGiven, step] = [readerOf(link.to), readStep(link, read)]
    if (step === undefined) return libraryRead(ast)
    read = (value) => {
      const given = readGiven(value)
      return given === UNSURE || given === ABSENT ? UNSURE : step(given)
    }
  }
  return read
})

/** Whether the fast way alone can read a value. If not, the library may still be able to. */
export const isPlainlyRead = (schema: Schema.Constraint): ((value: unknown) => boolean) => {
  let read: Read | undefined
  return (value) => {
    read ??= readerOf(Schema.toCodecJson(schema).ast)
    const given = read(value)
    return given !== UNSURE && given !== ABSENT
  }
}

/**
 * Makes the schema of a record that arrives in large numbers faster to decode, with the same result. Its defaults must be
 * constant, and its conversions free of effects. `usual`: the usual form, where `schema` accepts others too.
 */
export const quickToRead = <S extends Schema.Constraint>(schema: S, usual: Schema.Constraint = schema): S => {
  const { ast } = Schema.toCodecJson(schema)
  // Reads by a copy of the schema: given the schema itself, the library would come back to the fast way below.
  const readAnew = SchemaParser.decodeUnknownEffect(Schema.make<Schema.Codec<unknown>>(ast).annotate({}))
  SchemaCompiler.set(ast, {
    get decode(): SchemaCompiler.Decode {
      const read = readerOf(Schema.toCodecJson(usual).ast)
      return (value, { onExcessProperty }) => (onExcessProperty === "error" ? UNSURE : read(value))
    },
    decodeEffect: (value, options) => (value === ABSENT ? Effect.succeed(value) : readAnew(value, options))
  })
  return schema
}
