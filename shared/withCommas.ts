/** A plain number with a comma between thousands. */
export const withCommas = (number: string): string =>
  number.replace(/^-?\d+/, (whole) => whole.replace(/\B(?=(?:\d{3})+$)/g, ","))
