import { SharedObject } from "./sharedObject.ts"

/** Says nothing, and does nothing. */
export const quiet = (): unknown => undefined

/**
 * A module of the system that knows what is given here. It has every class, as the app may build on those it never uses,
 * but a function that is not given is missing, unless all others do the same.
 */
export const systemModule = (known: object, others?: (asked?: unknown) => unknown): object => {
  // Each is the app's own: it changes some of them, and would be kept after its end by what it puts there.
  const classes = new Map<string, typeof SharedObject>()
  const classOf = (name: string) => {
    const unused = classes.get(name) ?? class extends SharedObject {}
    classes.set(name, unused)
    return unused
  }
  return new Proxy(known, {
    get: (module, name) => {
      const isClass = /^[A-Z]/.test(String(name))
      const part: unknown = Reflect.get(module, name)
      if (typeof part === "function" && !isClass) return part.bind(module)
      if (name in module || typeof name === "symbol" || name === "then") return part
      return isClass ? classOf(name) : others
    }
  })
}
