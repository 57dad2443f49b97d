const groupBy = <Key, Item>(items: Iterable<Item>, keyOf: (item: Item, index: number) => Key) => {
  const groups = new Map<Key, Array<Item>>()
  let index = 0
  for (const item of items) {
    const key = keyOf(item, index++)
    const group = groups.get(key)
    if (group === undefined) groups.set(key, [item])
    else group.push(item)
  }
  return groups
}

const withResolvers = <Result>(): PromiseWithResolvers<Result> => {
  let resolve!: PromiseWithResolvers<Result>["resolve"]
  let reject!: PromiseWithResolvers<Result>["reject"]
  const promise = new Promise<Result>((...settle) => ([resolve, reject] = settle))
  return { promise, resolve, reject }
}

function toSorted<Item>(this: ReadonlyArray<Item>, compare?: (a: Item, b: Item) => number): Array<Item> {
  // oxlint-disable-next-line unicorn/no-array-sort -- This is what is missing.
  return [...this].sort(compare)
}

/** Halves of characters that have lost their other half. */
const LONE_SURROGATE = /[\uD800-\uDBFF](?![\uDC00-\uDFFF])|(?<![\uD800-\uDBFF])[\uDC00-\uDFFF]/g

function toWellFormed(this: string): string {
  return this.replace(LONE_SURROGATE, "\uFFFD")
}

/** Adds what the app uses of the language and the phone's engine does not have yet. */
export const addMissingToEngine = (): void => {
  if (!("toSorted" in Array.prototype)) {
    // An enumerable one would turn up in every `for (… in list)`.
    // oxlint-disable-next-line no-extend-native -- What the language has by now is no addition to it.
    Object.defineProperty(Array.prototype, "toSorted", {
      configurable: true,
      writable: true,
      value: toSorted
    })
  }
  Map.groupBy ??= groupBy
  Promise.withResolvers ??= withResolvers
  // oxlint-disable-next-line no-extend-native -- What the language has by now is no addition to it.
  String.prototype.toWellFormed ??= toWellFormed
}
