import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import type { CaptureContext } from "./captureContext"

// What every screen shows of a note that is being spoken.

export type CapturePhase =
  | { readonly kind: "idle" }
  /** The microphone is being prepared. */
  | { readonly kind: "starting"; readonly context: CaptureContext }
  | { readonly kind: "recording"; readonly context: CaptureContext; readonly startedAt: number }

export interface CaptureNotice {
  readonly id: number
  readonly text: string
  readonly tone: "ok" | "error"
}

interface CaptureState {
  readonly phase: CapturePhase
  readonly notice: CaptureNotice | null
}

export const IDLE: CapturePhase = { kind: "idle" }

const captureStateAtom = Atom.make<CaptureState>({ phase: IDLE, notice: null }).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:capture-state")
)

export const getCaptureState = (): CaptureState => appAtomRegistry.get(captureStateAtom)

export const useCaptureState = (): CaptureState => useAtomValue(captureStateAtom)

const update = (change: Partial<CaptureState>) =>
  appAtomRegistry.update(captureStateAtom, (state) => ({ ...state, ...change }))

export const setCapturePhase = (phase: CapturePhase): void => update({ phase })

/** How long a notice stays. Bad news takes longer to read. */
const NOTICE_MS = { ok: 2200, error: 4500 } as const

let notices = 0
let hiding: ReturnType<typeof setTimeout> | undefined

/** Replaces a notice that still shows, and stays for its own full time. */
export const showCaptureNotice = (text: string, tone: CaptureNotice["tone"] = "ok"): void => {
  clearTimeout(hiding)
  update({ notice: { id: ++notices, text, tone } })
  hiding = setTimeout(() => update({ notice: null }), NOTICE_MS[tone])
}

/**
 * Shows news that comes by itself, such as that a computer has filed a note. It waits until bad news has been there for its full
 * time.
 */
export const showCaptureNews = (text: string, tone: CaptureNotice["tone"]): void => {
  if (getCaptureState().notice?.tone !== "error") return showCaptureNotice(text, tone)
  const unsubscribe = appAtomRegistry.subscribe(captureStateAtom, () => {
    if (getCaptureState().notice !== null) return
    unsubscribe()
    showCaptureNotice(text, tone)
  })
}

const captureLevelAtom = Atom.make(0).pipe(Atom.keepAlive, Atom.withLabel("mobile:capture-level"))

/** Tells how loud the speech is, from 0 to 1. It has a cell of its own, because it changes all the time. */
export const setCaptureLevel = (level: number): void => appAtomRegistry.set(captureLevelAtom, level)

export const useCaptureLevel = (): number => useAtomValue(captureLevelAtom)

/** The recorder, whose code is loaded after the first screen. */
interface CaptureController {
  readonly start: (context: CaptureContext) => void
  readonly stop: () => void
}

let controller: CaptureController | null = null

/** Makes the recorder known to `startCapture`. The returned function ends that. */
export const registerCaptureController = (next: CaptureController): (() => void) => {
  controller = next
  return () => {
    if (controller === next) controller = null
  }
}

/** Begins a spoken note. Nothing happens while another one is spoken. */
export const startCapture = (context: CaptureContext): void => {
  if (getCaptureState().phase.kind !== "idle") return
  if (controller === null) showCaptureNotice("录音还没准备好，稍后再试", "error")
  else controller.start(context)
}

export const stopCapture = (): void => {
  if (getCaptureState().phase.kind !== "idle") controller?.stop()
}
