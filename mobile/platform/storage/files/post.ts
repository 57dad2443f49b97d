interface PostOptions {
  readonly headers: Readonly<Record<string, string>>
  readonly signal: AbortSignal
  /** Called with the part that has been sent, from 0 to 1. */
  readonly onProgress?: ((fraction: number) => void) | undefined
}

/** Sends a POST with XMLHttpRequest: `fetch` tells no progress, and on phones it first reads the whole file into memory. */
export const post = (
  url: string,
  body: Blob | FormData,
  { headers, onProgress, signal }: PostOptions
): Promise<{ readonly status: number; readonly body: string }> => {
  if (signal.aborted) return Promise.reject(new Error("The upload was cancelled"))
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open("POST", url)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    request.upload.addEventListener("progress", ({ loaded, total }) => {
      if (total > 0) onProgress?.(loaded / total)
    })
    request.addEventListener("load", () => resolve({ status: request.status, body: request.responseText }))
    request.addEventListener("error", () => reject(new Error("The upload broke off")))
    request.addEventListener("abort", () => reject(new Error("The upload was cancelled")))
    signal.addEventListener("abort", () => request.abort(), { once: true })
    request.send(body)
  })
}
