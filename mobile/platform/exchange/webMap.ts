export const webMapOf = (place: string): string =>
  `https://www.google.com/maps/search/?${new URLSearchParams({ api: "1", query: place })}`
