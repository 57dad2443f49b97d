import { Pressable, View } from "react-native"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { StewardText } from "../../look/StewardText"
import { useStewardTextScale } from "../../look/textScale"
import { shouldUseStewardCapsuleLayout } from "../../rules/askAnswers"
import type { AssistantAskOption } from "../../rules/cardView"
import { CheckMark } from "../parts/CheckMark"

function Recommended() {
  const palette = useStewardPalette()
  return (
    <View
      style={{
        paddingHorizontal: 6,
        paddingVertical: 1,
        borderRadius: VESKORA_RADIUS.sm,
        backgroundColor: palette.signalSoft
      }}
    >
      <StewardText size={11} weight="semibold" color="signal">
        推荐
      </StewardText>
    </View>
  )
}

/** The number before an option, where only one can be chosen. */
function PlaceNumber({ place }: { readonly place: number }) {
  const palette = useStewardPalette()
  return (
    <View
      className="h-5 w-5 items-center justify-center rounded-full"
      style={{ backgroundColor: palette.cardBtnBg }}
    >
      <StewardText size={11} weight="medium" color="fgSecondary" tabular>
        {place + 1}
      </StewardText>
    </View>
  )
}

interface OptionProps {
  readonly option: AssistantAskOption
  readonly place: number
  readonly isChosen: boolean
  readonly isMulti: boolean
  readonly isCapsule: boolean
  readonly disabled: boolean
  readonly onPress: () => void
}

function Option({ disabled, isCapsule, isChosen, isMulti, onPress, option, place }: OptionProps) {
  const palette = useStewardPalette()
  const scale = useStewardTextScale()
  const title = { fontSize: scale.cardTitleFontSize, lineHeight: scale.cardTitleLineHeight }
  const { hint, label, recommended } = option
  return (
    <Pressable
      accessibilityRole={isMulti ? "checkbox" : "radio"}
      aria-checked={isChosen}
      disabled={disabled}
      onPress={onPress}
      className="min-h-11 max-w-full flex-row items-center gap-2.5 active:opacity-70"
      style={{
        paddingHorizontal: 14,
        paddingVertical: 8,
        borderRadius: isCapsule ? VESKORA_RADIUS.pill : VESKORA_RADIUS["2xl"],
        borderWidth: 1,
        borderColor: isChosen ? palette.inkAccent : palette.borderHairline,
        backgroundColor: palette.glassBgStrong,
        opacity: disabled ? 0.55 : 1
      }}
    >
      {isChosen || (isMulti && !isCapsule) ? (
        <CheckMark checked={isChosen} isRound={!isMulti} />
      ) : (
        !isCapsule && <PlaceNumber place={place} />
      )}
      <View className={isCapsule ? "shrink" : "min-w-0 flex-1"}>
        <View className="flex-row flex-wrap items-center gap-x-2">
          <StewardText weight={isChosen ? "semibold" : "medium"} style={[title, { flexShrink: 1 }]}>
            {label}
          </StewardText>
          {recommended && <Recommended />}
        </View>
        {hint && (
          <StewardText
            color="fgSecondary"
            style={{ fontSize: scale.cardDetailFontSize, lineHeight: scale.cardDetailLineHeight }}
          >
            {hint}
          </StewardText>
        )}
      </View>
    </Pressable>
  )
}

interface StewardAskOptionListProps {
  readonly question: string
  readonly options: ReadonlyArray<AssistantAskOption>
  /** The indexes of the chosen options. */
  readonly chosen: ReadonlyArray<number>
  readonly isMulti: boolean
  readonly disabled: boolean
  readonly onToggle: (place: number) => void
}

export function StewardAskOptionList(props: StewardAskOptionListProps) {
  const { chosen, disabled, isMulti, onToggle, options, question } = props
  if (options.length === 0) return null
  const isCapsule = shouldUseStewardCapsuleLayout(options)
  return (
    <View
      role={isMulti ? "group" : "radiogroup"}
      accessibilityLabel={question}
      className={isCapsule ? "flex-row flex-wrap gap-2" : "gap-2"}
    >
      {options.map((option, place) => (
        <Option
          key={place}
          option={option}
          place={place}
          isChosen={chosen.includes(place)}
          isMulti={isMulti}
          isCapsule={isCapsule}
          disabled={disabled}
          onPress={() => onToggle(place)}
        />
      ))}
    </View>
  )
}
