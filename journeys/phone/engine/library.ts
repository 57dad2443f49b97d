interface Part {
  readonly of: object
  readonly key: PropertyKey
  readonly name: string
}

/**
 * Everything that an engine's library consists of, by names such as "Array.prototype.at". Engines are asked by the source
 * of this function, so it must use nothing around it.
 */
export const partsOfLibrary = (): ReadonlyArray<Part> => {
  const isObject = (value: unknown): value is object =>
    value !== null && (typeof value === "object" || typeof value === "function")
  const above = (value: unknown): object => Object.getPrototypeOf(value)
  const iterators = {
    "array iterator": [].values(),
    "map iterator": new Map().values(),
    "set iterator": new Set().values(),
    "string iterator": ""[Symbol.iterator](),
    "match iterator": "".matchAll(/a/g)
  }
  // No name in the library leads to these.
  const hidden: ReadonlyArray<readonly [string, object]> = [
    ...Object.entries(iterators).map(([name, iterator]) => [name, above(iterator)] as const),
    ["iterator", above(above([].values()))],
    ["Generator", above(function* () {})],
    ["AsyncFunction", above(async () => {})],
    ["TypedArray", above(Int8Array)],
    ["TypedArray", above(Uint8Array)]
  ]
  const named = Object.getOwnPropertyNames(globalThis)
    .filter((name) => name !== "globalThis")
    .map((name) => [name, Reflect.get(globalThis, name)] as const)
  const partsOf = (name: string, of: unknown): ReadonlyArray<Part> =>
    isObject(of)
      ? Reflect.ownKeys(of)
          .filter((key) => !["constructor", "length", "name", "prototype"].includes(String(key)))
          .map((key) => ({ of, key, name: name + String(key) }))
      : []
  return [
    ...partsOf("", globalThis),
    ...[...named, ...hidden].flatMap(([name, value]) => [
      ...partsOf(`${name}.`, value),
      ...(isObject(value) && "prototype" in value ? partsOf(`${name}.prototype.`, value.prototype) : [])
    ])
  ]
}
