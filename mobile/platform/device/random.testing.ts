export const randomBytes = (count: number): Uint8Array => crypto.getRandomValues(new Uint8Array(count))

export const randomUuid = (): string => crypto.randomUUID()
