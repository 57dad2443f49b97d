import { useEffect } from "react"
import { View } from "react-native"
import { links } from "../../platform/exchange/links"
import { AppText } from "../text/AppText"
import { answerConfirmDialog, confirmQuestion, type ConfirmRequest } from "./confirmDialog"
import { DialogButton } from "./DialogButton"
import { DialogWindow } from "./DialogWindow"
import { useQuestion } from "./useQuestion"

function ConfirmDialog({ request }: { readonly request: ConfirmRequest }) {
  const { title, message, confirmText, cancelText = "取消", destructive } = request
  const cancel = () => answerConfirmDialog(request, "cancel")
  return (
    <DialogWindow onBack={cancel} className="px-6">
      <AppText accessibilityRole="header" className="font-orvel-medium text-lg">
        {title}
      </AppText>
      {message ? <AppText className="mt-2 text-sm text-foreground-secondary">{message}</AppText> : null}
      <View className="mt-5 flex-row flex-wrap justify-end gap-1">
        {/* The window opens with the focus on this button, past the text. */}
        <DialogButton label={cancelText} hint={message} onPress={cancel} />
        <DialogButton
          label={confirmText}
          destructive={destructive}
          onPress={() => answerConfirmDialog(request, "confirm")}
        />
      </View>
    </DialogWindow>
  )
}

/** Draws the questions of `showConfirmDialog`. The app has exactly one host. */
export function ConfirmDialogHost() {
  const { request, turn } = useQuestion(confirmQuestion)
  // If a link leads to another client's page, an open question would seem to be about that client.
  useEffect(() => links.subscribe(confirmQuestion.drop), [])
  // A question that follows another starts anew, with the focus on its harmless answer.
  return request && <ConfirmDialog key={turn} request={request} />
}
