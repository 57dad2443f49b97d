// Adds what the app and its libraries use of JavaScript and the phones' engine does not have yet, and mends what that does
// wrong. It runs before every module, including those of the libraries (see metro.config.js), and so it must not be a module
// itself.
{
  const toSorted = function <Item>(this: ReadonlyArray<Item>, compare?: (a: Item, b: Item) => number) {
    // oxlint-disable-next-line unicorn/no-array-sort -- This is what is missing.
    return [...this].sort(compare)
  }

  const used: ReadonlyArray<readonly [of: object, name: string, value: unknown]> = [
    [Array.prototype, "toSorted", toSorted],
    [Symbol, "dispose", Symbol("Symbol.dispose")],
    [Symbol, "asyncDispose", Symbol("Symbol.asyncDispose")]
  ]

  for (const [of, name, value] of used) {
    // An enumerable method would turn up in every `for (… in list)`.
    if (!(name in of)) Object.defineProperty(of, name, { configurable: true, writable: true, value })
  }

  // The engine still counts the memory that its own `clear` has freed. Long lists use that for each change: after some hours,
  // the engine would take all its memory for used, and only look for more.
  const clear = function (this: Map<unknown, unknown> | Set<unknown>) {
    this.forEach((_: unknown, key: unknown) => this.delete(key))
  }
  for (const { prototype } of [Map, Set]) Object.defineProperty(prototype, "clear", { value: clear })
}
