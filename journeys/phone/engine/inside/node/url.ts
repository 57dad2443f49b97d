export const fileURLToPath = (address: string) => decodeURIComponent(address.replace("file://", ""))
export const pathToFileURL = (path: string) => ({ href: `file://${encodeURI(path)}` })
