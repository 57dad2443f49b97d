import { makeListeners } from "@quarnix/shared/listeners"
import { useId, useSyncExternalStore } from "react"
import { backingOut, queuedAlert, type AlertButton, type QueuedAlert } from "./alertButtons"
import type { ShowAlert } from "./alerts"
import { ModalDialog } from "./modalDialog.web"

/** The first is on the screen, the others wait for it. */
let alerts: ReadonlyArray<QueuedAlert> = []
/** Nobody is signed in whom the alerts are for. */
let isWithheld = false
const { subscribe, tell } = makeListeners()

const change = (next: ReadonlyArray<QueuedAlert>) => {
  alerts = next
  tell()
}

export const showAlert: ShowAlert = (...asked) => change([...alerts, queuedAlert(...asked)])

const withhold = (next: boolean) => {
  isWithheld = next
  tell()
}

export const withholdAlerts = () => {
  withhold(true)
  return () => withhold(false)
}

const press = (alert: QueuedAlert, button: AlertButton) => {
  // A second press while the dialog closes must not answer the next question.
  if (alerts[0] !== alert) return
  change(alerts.slice(1))
  alert.letGo()
  button.onPress?.()
}

function AlertDialog({ alert }: { readonly alert: QueuedAlert }) {
  const titleId = useId()
  const messageId = useId()
  const back = backingOut(alert.buttons)

  return (
    <ModalDialog
      // An alert may come while the user types. With the focus on a button, her next space would answer it.
      autoFocus
      onBack={() => back && press(alert, back)}
      role="alertdialog"
      aria-labelledby={titleId}
      aria-describedby={alert.message ? messageId : undefined}
      // Like the dialogs that the app draws itself.
      className="m-auto w-[calc(100%-4rem)] max-w-[420px] rounded-[24px] bg-card pt-5 pb-4 text-foreground outline-none backdrop:bg-backdrop"
    >
      <div className="px-6">
        <h2 id={titleId} className="font-orvel-medium text-lg">
          {alert.title}
        </h2>
        {alert.message ? (
          <p
            id={messageId}
            className="mt-2 max-h-[50vh] overflow-y-auto text-sm whitespace-pre-wrap text-foreground-secondary wrap-anywhere"
          >
            {alert.message}
          </p>
        ) : null}
      </div>
      <div className="mt-5 flex flex-wrap justify-end gap-1 px-6">
        {alert.buttons.map((button) => (
          <button
            key={button.text}
            type="button"
            // The second click of a double click was meant for what was there before.
            onClick={({ detail }) => detail < 2 && press(alert, button)}
            className={`min-h-11 cursor-pointer rounded-full px-4 font-orvel-medium text-base hover:bg-subtle ${button.style === "destructive" ? "text-danger-foreground" : ""}`}
          >
            {button.text}
          </button>
        ))}
      </div>
    </ModalDialog>
  )
}

const keys = new WeakMap<QueuedAlert, number>()
let lastKey = 0

/** Two equal alerts in a row are two dialogs. */
const keyOf = (alert: QueuedAlert) => {
  const key = keys.get(alert) ?? ++lastKey
  keys.set(alert, key)
  return key
}

export function AlertHost() {
  const alert = useSyncExternalStore(subscribe, () => (isWithheld ? undefined : alerts[0]))
  return alert ? <AlertDialog key={keyOf(alert)} alert={alert} /> : null
}
