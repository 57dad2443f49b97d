import { useState } from "react"
import { View } from "react-native"
import { AppText } from "../text/AppText"
import { AppTextInput } from "../text/AppTextInput"
import { DialogButton } from "./DialogButton"
import { DialogWindow } from "./DialogWindow"
import { type TextInputRequest, textInputQuestion } from "./textInputDialog"
import { useQuestion } from "./useQuestion"

function TextInputDialog({ request }: { readonly request: TextInputRequest }) {
  const { confirmText = "完成", onCancel, onConfirm, title, value } = request
  const [text, setText] = useState(value)
  const cancel = () => textInputQuestion.answer(request, () => onCancel?.())
  const confirm = () => textInputQuestion.answer(request, () => onConfirm(text))
  return (
    <DialogWindow onBack={cancel} className="px-6">
      <AppText accessibilityRole="header" className="font-orvel-medium text-lg">
        {title}
      </AppText>
      <AppTextInput
        autoFocus
        selectTextOnFocus
        accessibilityLabel={title}
        value={text}
        onChangeText={setText}
        returnKeyType="done"
        onSubmitEditing={confirm}
        className="mt-4 min-h-11 rounded-xl py-2"
      />
      <View className="mt-5 flex-row flex-wrap justify-end gap-1">
        <DialogButton label="取消" onPress={cancel} />
        <DialogButton label={confirmText} onPress={confirm} />
      </View>
    </DialogWindow>
  )
}

/** Draws the questions of `showTextInputDialog`. The app has exactly one host. */
export function TextInputDialogHost() {
  const { request, turn } = useQuestion(textInputQuestion)
  return request && <TextInputDialog key={turn} request={request} />
}
