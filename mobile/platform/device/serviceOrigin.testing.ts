export const serviceOrigin = "https://service.test"
