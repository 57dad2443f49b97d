import { logFailure } from "@quarnix/shared/logFailure"
import type { BarcodeDetector } from "qr/decode.js"
import { type ComponentType, useEffect, useEffectEvent, useRef, useState } from "react"
import type { CameraAccess, QrCameraProps, UseCameraAccess } from "./qrCamera"

const openCamera = () => navigator.mediaDevices.getUserMedia({ video: { facingMode: "environment" } })

const close = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop()
}

/** A page that did not come over a secure connection has no media devices at all. */
const hasCamera = async (): Promise<boolean> =>
  navigator.mediaDevices !== undefined &&
  (await navigator.mediaDevices.enumerateDevices()).some(({ kind }) => kind === "videoinput")

/** Some browsers do not say whether the camera is allowed. They ask the user once it is opened. */
const permission = () => navigator.permissions.query({ name: "camera" }).catch(() => undefined)

const currentAccess = async (): Promise<CameraAccess> => {
  if (!(await hasCamera())) return "missing"
  const state = (await permission())?.state
  if (state === "granted") return "granted"
  return state === "denied" ? "refused" : "askable"
}

/** A browser asks the user for access only when the camera is opened. */
const request = async (): Promise<CameraAccess> => {
  if (!(await hasCamera())) return "missing"
  try {
    close(await openCamera())
    return "granted"
  } catch (error) {
    if (!(error instanceof DOMException && error.name === "NotAllowedError")) return "missing"
    // Where the user has only closed the browser's question, it can be asked again.
    return currentAccess()
  }
}

export const useCameraAccess: UseCameraAccess = () => {
  const [access, setAccess] = useState<CameraAccess>()
  useEffect(() => {
    const leaving = new AbortController()
    const { signal } = leaving
    const look = () => void currentAccess().then((known) => signal.aborted || setAccess(known))
    look()
    // The user may allow the camera beside the address bar.
    void permission().then((asked) => signal.aborted || asked?.addEventListener("change", look, { signal }))
    return () => leaving.abort()
  }, [])
  return {
    access,
    request: async () => {
      const answer = await request()
      setAccess(answer)
      return answer
    }
  }
}

/** Few browsers read codes themselves; for the others the decoder is loaded with the first picture. */
const makeDetector = async (): Promise<BarcodeDetector> => {
  const own = (globalThis as { BarcodeDetector?: typeof BarcodeDetector }).BarcodeDetector
  const formats = (await own?.getSupportedFormats()) ?? []
  const Detector = own && formats.includes("qr_code") ? own : (await import("qr/decode.js")).BarcodeDetector
  return new Detector({ formats: ["qr_code"] })
}

const READ_EVERY_MS = 150

const readCodes = async (video: HTMLVideoElement, signal: AbortSignal, onRead: (text: string) => void) => {
  const stream = await openCamera()
  signal.addEventListener("abort", () => close(stream))
  if (signal.aborted) return close(stream)
  video.srcObject = stream
  await video.play()
  const detector = await makeDetector()
  while (!signal.aborted) {
    const [code] = await detector.detect(video)
    if (signal.aborted) return
    if (code !== undefined) onRead(code.rawValue)
    await new Promise((resolve) => setTimeout(resolve, READ_EVERY_MS))
  }
}

export const QrCamera: ComponentType<QrCameraProps> = (props) => {
  const video = useRef<HTMLVideoElement>(null)
  const onRead = useEffectEvent(props.onRead)
  const onFailure = useEffectEvent(props.onFailure)
  useEffect(() => {
    const element = video.current
    if (element === null) return undefined
    const closing = new AbortController()
    readCodes(element, closing.signal, (text) => onRead(text)).catch((error: unknown) => {
      if (closing.signal.aborted) return
      closing.abort()
      logFailure("The camera could not be read.", error)
      onFailure()
    })
    return () => closing.abort()
  }, [])
  return (
    <video
      ref={video}
      muted
      playsInline
      style={{ position: "absolute", inset: 0, width: "100%", height: "100%", objectFit: "cover" }}
    />
  )
}
