// A reply grows many times a second, and a list draws a row anew when its item is another object. So whatever is made of
// the same objects is the same object as before. Nothing is kept for longer than what it was made of.

export const once = <From extends object, To>(make: (from: From) => To): ((from: From) => To) => {
  const made = new WeakMap<From, { readonly to: To }>()
  return (from) => {
    let known = made.get(from)
    if (known === undefined) made.set(from, (known = { to: make(from) }))
    return known.to
  }
}

const isSameList = (a: ReadonlyArray<unknown>, b: ReadonlyArray<unknown>) =>
  a.length === b.length && a.every((item, index) => item === b[index])

/** Like `once`, for something that is made of several objects. */
export const sameAsBefore = <Part extends object, Whole>(
  make: (parts: ReadonlyArray<Part>) => Whole
): ((parts: ReadonlyArray<Part>) => Whole) => {
  const made = new WeakMap<Part, { readonly parts: ReadonlyArray<Part>; readonly whole: Whole }>()
  return (parts) => {
    const first = parts[0]
    const known = first && made.get(first)
    if (known && isSameList(known.parts, parts)) return known.whole
    const whole = make(parts)
    if (first) made.set(first, { parts, whole })
    return whole
  }
}
