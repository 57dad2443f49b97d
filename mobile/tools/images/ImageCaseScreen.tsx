import { useNavigation } from "@react-navigation/native"
import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { chosenState } from "../../theme/pickers/chosenState"
import { relativeTime } from "../../theme/relativeTime"
import { AppText } from "../../theme/text/AppText"
import { EmptyState } from "../../theme/views/EmptyState"
import { Screen } from "../../theme/views/Screen"
import { SettingsSection } from "../../theme/views/SettingsSection"
import { useImageCases } from "./imageComputers"
import { imageBatch } from "./imageProcessing"

/** The cases of the computer that makes the PDF: to put it there, or to take images from. */
export default function ImageCaseScreen() {
  const navigation = useNavigation()
  const goBack = useGoBack()
  const given = useRouteText("ImageProcessingCase")
  const environmentId = given("environmentId") ?? ""
  const isStoring = given("mode") !== "browse"
  const { entries, latest, selected } = useImageCases(environmentId)
  return (
    <Screen title={isStoring ? "存进哪个案件" : "选案件"}>
      {entries.length === 0 ? (
        <EmptyState variant="plain" title="这台电脑上还没有案件，请先在电脑上建一个案件。" />
      ) : (
        <SettingsSection title={isStoring ? "PDF 会存进这个案件的产出" : "从哪个案件里选图片"} card>
          {entries.map((entry) => {
            const { latestActivityAt, projectId, title } = entry
            const isChosen = isStoring && entry === selected
            const activity = latestActivityAt ? `最近 ${relativeTime(latestActivityAt)}` : "还没有会话"
            return (
              <Pressable
                key={projectId}
                accessibilityRole="button"
                accessibilityLabel={title}
                {...chosenState(isChosen)}
                onPress={() => {
                  if (!isStoring) {
                    navigation.navigate("ImageProcessingCaseFiles", {
                      environmentId,
                      projectId,
                      projectTitle: title
                    })
                    return
                  }
                  imageBatch.change({ projectId })
                  goBack()
                }}
                className="min-h-16 flex-row items-center gap-4 px-4 py-3 active:bg-subtle"
              >
                <SymbolView name="folder" size={22} tintColorClassName="accent-icon" />
                <View className="min-w-0 flex-1 gap-0.5">
                  <AppText
                    numberOfLines={1}
                    className={joinClasses("text-lg", isChosen && "font-orvel-bold")}
                  >
                    {title}
                  </AppText>
                  <AppText numberOfLines={1} className="text-sm text-foreground-muted">
                    {entry === latest ? `${activity} · 最近活跃` : activity}
                  </AppText>
                </View>
                {isChosen && (
                  <SymbolView name="checkmark.circle.fill" size={20} tintColorClassName="accent-icon" />
                )}
                {!isStoring && (
                  <SymbolView name="chevron.right" size={16} tintColorClassName="accent-chevron" />
                )}
              </Pressable>
            )
          })}
        </SettingsSection>
      )}
    </Screen>
  )
}
