import { useEffect, useState } from "react"
import { Pressable, View } from "react-native"
import { joinClasses } from "../joinClasses"
import { AppText } from "../text/AppText"
import { answerConfirmDialog, type ConfirmRequest, hostConfirmDialogs } from "./confirmDialog"
import { DialogWindow } from "./DialogWindow"

function DialogButton({
  label,
  destructive = false,
  onPress
}: {
  readonly label: string
  readonly destructive?: boolean | undefined
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      className="min-h-11 items-center justify-center rounded-full px-4 active:bg-subtle"
    >
      <AppText
        className={joinClasses(
          "text-center font-orvel-medium text-base",
          destructive && "text-danger-foreground"
        )}
      >
        {label}
      </AppText>
    </Pressable>
  )
}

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
        <DialogButton label={cancelText} onPress={cancel} />
        <DialogButton
          label={confirmText}
          destructive={destructive}
          onPress={() => answerConfirmDialog(request, "confirm")}
        />
      </View>
    </DialogWindow>
  )
}

/** The app has exactly one. */
export function ConfirmDialogHost() {
  const [{ request, turn }, setShown] = useState<{ request: ConfirmRequest | null; turn: number }>({
    request: null,
    turn: 0
  })
  useEffect(
    () => hostConfirmDialogs((next) => setShown((last) => ({ request: next, turn: last.turn + 1 }))),
    []
  )
  // A question that follows another starts anew, with the focus on its harmless answer.
  return request && <ConfirmDialog key={turn} request={request} />
}
