import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import * as SchemaAST from "effect/SchemaAST"

// Makes examples of what a schema allows on the wire. Every member of a union occurs in them, and every kind of item in a
// list.

/** Texts of every form that a schema may ask for, such as a date or a colour. */
const TEXTS = [
  "a1",
  "2026-03-02T09:30:00.000Z",
  "2026-03-02",
  "#3366cc",
  "https://example.com/a",
  "/a",
  "0".repeat(64),
  "1.0.0",
  "image/png"
]
const NUMBERS = [1, 0, 2, 1024]

type Amount = "full" | "least"

/** Records that hold records of their own kind end here. */
const DEEPEST = 12

/** Any JSON, which has a declaration of its own. */
const isAnything = ({ _tag }: SchemaAST.AST) => _tag === "Unknown" || _tag === "Any" || _tag === "Declaration"

interface Member {
  readonly name: string
  readonly samples: ReadonlyArray<unknown>
  /** The member's value in records that are only there for the samples of other members. */
  readonly shortest: unknown
  readonly isOptional: boolean
}

/**
 * As many records as the member with the most samples needs. The first record has all members, the later ones only members
 * with a sample left and those that are required.
 */
const combined = (members: ReadonlyArray<Member>): ReadonlyArray<unknown> =>
  Array.from({ length: Math.max(1, ...members.map(({ samples }) => samples.length)) }, (_, index) =>
    Object.fromEntries(
      members.flatMap(({ isOptional, name, samples, shortest }) => {
        if (index < samples.length) return [[name, samples[index]]]
        return isOptional ? [] : [[name, shortest]]
      })
    )
  )

const holds = (whole: unknown, part: unknown): boolean =>
  typeof part === "object" && part !== null && typeof whole === "object" && whole !== null
    ? Object.entries(part).every(([name, value]) => holds(Reflect.get(whole, name), value))
    : Object.is(whole, part)

/** Whether the schema reads the sample and writes it again in the same form. Forms of older computers are only read. */
const accepting = (ast: SchemaAST.AST) => {
  const schema = Schema.make<Schema.Codec<unknown>>(ast)
  const read = Schema.decodeUnknownOption(schema)
  const write = Schema.encodeUnknownOption(schema)
  return (sample: unknown) => Option.exists(Option.flatMap(read(sample), write), (it) => holds(it, sample))
}

const LEAFS: Readonly<Partial<Record<SchemaAST.AST["_tag"], ReadonlyArray<unknown>>>> = {
  String: TEXTS,
  TemplateLiteral: TEXTS,
  Number: NUMBERS
}

const samplesOfAst = (ast: SchemaAST.AST, amount: Amount, depth: number): ReadonlyArray<unknown> => {
  const within = (inner: SchemaAST.AST) => samplesOfAst(inner, amount, depth + 1)
  const shortest = (inner: SchemaAST.AST) => samplesOfAst(inner, "least", depth + 1)[0]
  const wire = ast.encoding?.at(-1)?.to ?? ast
  const leafs = LEAFS[wire._tag]
  if (leafs !== undefined) return leafs.filter(accepting(ast)).slice(0, 1)
  if (wire !== ast) {
    // Samples of the decoded type, if the wire takes them as they are: the wire's own type often allows older forms too, or
    // anything.
    const meant = within(SchemaAST.toType(ast)).filter(accepting(ast))
    return meant.length > 0 ? meant : within(wire).filter(accepting(ast))
  }
  switch (ast._tag) {
    case "Null":
    case "Void":
    case "Undefined":
      return [null]
    case "Literal":
      return [ast.literal]
    case "Boolean":
      return amount === "full" ? [true, false] : [false]
    case "ObjectKeyword":
      return [{}]
    case "Never":
      return []
    case "Suspend":
      return depth > DEEPEST ? [] : within(ast.thunk())
    case "Union": {
      if (ast.types.every(({ _tag }) => _tag === "Literal") && amount === "least")
        return within(ast.types[0]!)
      return ast.types
        .filter(({ _tag }) => _tag !== "Null" || amount === "least")
        .flatMap(within)
        .filter(accepting(ast))
    }
    case "Arrays": {
      const [items] = ast.rest
      const elements = ast.elements.flatMap((element) => within(element).slice(0, 1))
      return [[...elements, ...(items === undefined ? [] : within(items))]]
    }
    case "Objects": {
      const members = ast.propertySignatures.map(({ name, type }): Member => {
        const isOptional = SchemaAST.isOptional(SchemaAST.toEncoded(type))
        const samples = isOptional && amount === "least" ? [] : within(type)
        return { name: String(name), samples, shortest: shortest(type), isOptional }
      })
      const others = ast.indexSignatures.map(({ parameter, type }): Member => {
        const [name] = within(parameter)
        const samples = amount === "least" ? [] : within(type)
        return { name: String(name), samples, shortest: undefined, isOptional: true }
      })
      const missing = members.find(({ isOptional, samples }) => samples.length === 0 && !isOptional)
      // A required member without samples would contain itself without end. A union leaves this record out.
      if (missing !== undefined) return []
      return combined([...members, ...others].filter(({ samples }) => samples.length > 0))
    }
    default:
      if (isAnything(ast)) return amount === "full" ? [{ a: 1 }] : [null]
      throw new Error(`No rule says what a ${ast._tag} looks like.`)
  }
}

/** Values that the schema reads: with all that may be there, or with nothing that may be left out. */
export const samplesOf = (schema: Schema.Top, amount: Amount): ReadonlyArray<unknown> =>
  samplesOfAst(Schema.toCodecJson(schema).ast, amount, 0)
