export const appVersion = (): string => "1.0.0"
