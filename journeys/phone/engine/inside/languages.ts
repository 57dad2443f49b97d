/**
 * Phones get `Intl` from their system, and this engine has no system. Two things are enough for the app: names are
 * compared, and amounts are written with commas.
 */
export const bringLanguages = () => {
  class Collator {
    readonly compare = (a: string, b: string) => a.localeCompare(b)
  }
  Object.assign(globalThis, { Intl: { Collator } })

  const toLocaleString = function (this: number, _: string, { minimumFractionDigits = -1 } = {}) {
    const digits = minimumFractionDigits < 0 ? String(this) : this.toFixed(minimumFractionDigits)
    return digits.replace(/(?<!\.\d*)\B(?=(?:\d{3})+(?!\d))/g, ",")
  }
  // oxlint-disable-next-line no-extend-native -- Phones have it, by way of their system.
  Object.defineProperty(Number.prototype, "toLocaleString", { value: toLocaleString })
}
