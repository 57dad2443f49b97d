import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { isPhoneOffline } from "../../connection/away"
import { showAlert } from "../../platform/screen/alerts"
import { DownloadCancelled } from "../../platform/storage/files/writeChunkedFile"
import { showTopToast } from "../../theme/overlays/topToast"
import { PATIENCE_MS } from "../asOf"
import type { LocalCaseFile } from "../cache/caseFileCache"
import { whyUnread } from "../cache/caseFileErrors"
import type { CaseFileRef } from "../cache/caseFilePlace"
import { paperInHand } from "../papers/paperInHand"
import { type KeptOffer, keptOffer } from "./keptOffer"

/** `mayCome`: the newest is still on its way, and can be waited for. */
const ask = (
  { accept, message, title }: KeptOffer,
  mayCome: boolean
): Promise<"kept" | "newest" | "nothing"> =>
  new Promise((resolve) =>
    showAlert(title, message, [
      { text: "取消", style: "cancel", onPress: () => resolve("nothing") },
      ...(mayCome ? [{ text: "等最新的", onPress: () => resolve("newest") }] : []),
      { text: accept, onPress: () => resolve("kept") }
    ])
  )

type Outcome = { readonly file: LocalCaseFile } | { readonly error: unknown }

/** The title of the question. `null`: nothing has come yet. */
const whyNotNewest = (outcome: Outcome | null): string => {
  if (outcome === null) return "最新的还没有传过来"
  const said = "error" in outcome ? whyUnread(outcome.error) : null
  return said ?? (isPhoneOffline() ? PHONE_OFFLINE : "电脑没有连上")
}

const newestIn = (outcome: Outcome | null): LocalCaseFile | null =>
  outcome !== null && "file" in outcome && outcome.file.offlineCopy === undefined ? outcome.file : null

interface WantedVersion {
  readonly file: CaseFileRef
  /** The newest version, on its way from the computer. */
  readonly newest: Promise<LocalCaseFile>
  /** "open" lets the lawyer read it; with the others it leaves the phone. */
  readonly action: "save" | "share" | "open"
  /** "Word" or "PDF" if the computer has to make the file first. Null for a file that is handed out as it is. */
  readonly madeAs: string | null
  /** Cancels the download of the newest version. */
  readonly stop: () => void
  /** Aborted when the lawyer has turned to something else, where she would not know which file is meant. */
  readonly signal: AbortSignal
}

/**
 * The newest version of a file, from its computer. If that does not come within seconds, the phone's own copy: for reading at
 * once, for saving and sharing only after the lawyer was told its version and agreed. Null if she declines.
 */
export const newestOrKept = async (wanted: WantedVersion): Promise<LocalCaseFile | null> => {
  const { action, file, madeAs, newest, signal, stop } = wanted
  const settled = newest.then(
    (own): Outcome => ({ file: own }),
    (error: unknown): Outcome => ({ error })
  )
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<null>((resolve) => (timer = setTimeout(() => resolve(null), PATIENCE_MS)))
  const inTime = await Promise.race([settled, late])
  clearTimeout(timer)
  const first = newestIn(inTime)
  if (first !== null) return first
  if (inTime !== null && "error" in inTime && inTime.error instanceof DownloadCancelled) return null

  const { forms } = await paperInHand(file)
  // If the newest has come while the phone looked for its own copy, that copy is the newest.
  const outcome = inTime ?? (await Promise.race([settled, null]))
  const second = newestIn(outcome)
  if (second !== null) return second
  const form = forms[file.exportFormat ?? "file"]
  const kept = form?.file
  if (kept === undefined) return newest
  if (action === "open") return kept
  if (signal.aborted) return null
  const offer = keptOffer(form!, {
    action,
    madeAs,
    now: Date.now(),
    shown: forms.text,
    why: whyNotNewest(outcome)
  })
  const answer = await ask(offer, outcome === null)
  if (answer === "nothing") return null
  if (answer === "newest") {
    await settled
    // If the computer has gone before it came, there is only the phone's own copy, and she is asked again.
    return newestOrKept(wanted)
  }
  const meanwhile = outcome === null ? await Promise.race([settled, null]) : null
  const hasCome = meanwhile !== null && "file" in meanwhile && meanwhile.file.path !== kept.path
  const { text } = (await paperInHand(file)).forms
  if (hasCome || text?.textVersion !== forms.text?.textVersion) {
    // While the lawyer was asked, the newest version or its text came behind the question, of which she has not seen it yet.
    showTopToast("最新的刚刚到了，看过再给对方", 3000)
    return null
  }
  stop()
  return kept
}
