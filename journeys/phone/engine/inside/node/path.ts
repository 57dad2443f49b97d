export const join = (...parts: ReadonlyArray<string>) => parts.join("/").replace(/\/+/g, "/")
export const basename = (path: string) => path.replace(/\/$/, "").replace(/.*\//, "")
export const dirname = (path: string) => path.replace(/\/[^/]*\/?$/, "") || "/"
