import { SharedObject } from "./sharedObject.ts"

/** Says nothing, and does nothing. */
export const quiet = (): unknown => undefined

/**
 * A stand-in for a module of the system, with the parts that are in `known`. Any other class is there but does nothing, as
 * the app may extend classes that it never uses. Any other function is `others`, or missing.
 */
export const systemModule = (known: object, others?: (asked?: unknown) => unknown): object => {
  // New classes for each start: the app changes some, and would be kept in memory by what it puts there.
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
