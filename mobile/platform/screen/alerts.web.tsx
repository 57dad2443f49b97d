import { type ComponentProps, useId, useLayoutEffect, useRef, useSyncExternalStore } from "react"
import { answerAlert, backingOut, firstAlert, type QueuedAlert, subscribeToAlerts } from "./alertQueue"
import type * as Native from "./alerts"
import { ModalDialog } from "./modalDialog.web"

export { noteInAlerts, showAlert, withholdAlerts } from "./alertQueue"

type AlertHostProps = ComponentProps<typeof Native.AlertHost>

function AlertDialog({ alert, onShow }: AlertHostProps & { readonly alert: QueuedAlert }) {
  const titleId = useId()
  const messageId = useId()
  const back = backingOut(alert.buttons)
  const buttons = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => onShow(buttons.current!), [onShow])

  return (
    <ModalDialog
      // An alert may come while the user types. With the focus on a button, her next space would answer it.
      autoFocus
      onBack={() => back && answerAlert(alert, back)}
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
      <div ref={buttons} className="mt-5 flex flex-wrap justify-end gap-1 px-6">
        {alert.buttons.map((button) => (
          <button
            key={button.text}
            type="button"
            onClick={() => answerAlert(alert, button)}
            className={`min-h-11 cursor-pointer rounded-full px-4 font-orvel-medium text-base hover:bg-subtle ${button.style === "destructive" ? "text-danger-foreground" : ""}`}
          >
            {button.text}
          </button>
        ))}
      </div>
    </ModalDialog>
  )
}

export function AlertHost({ onShow }: AlertHostProps) {
  const alert = useSyncExternalStore(subscribeToAlerts, firstAlert)
  return alert ? <AlertDialog key={alert.key} alert={alert} onShow={onShow} /> : null
}
