import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { FEATURED_TOOLS, GRID_TOOLS, type ToolDefinition } from "../toolCatalogue"
import { FeaturedToolTile } from "./FeaturedToolTile"
import { useOpenTool } from "./useOpenTool"

function GridTile({ onPress, tool }: { readonly tool: ToolDefinition; readonly onPress: () => void }) {
  const isHere = tool.availability === "available"
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={tool.title}
      onPress={onPress}
      className="w-1/4 items-center gap-2 px-1 py-2.5 active:opacity-65"
    >
      <View className="h-13 w-13 items-center justify-center rounded-2xl border-continuous bg-subtle">
        <SymbolView
          name={tool.symbol}
          size={24}
          tintColorClassName={isHere ? "accent-icon" : "accent-icon-subtle"}
        />
      </View>
      <AppText
        numberOfLines={2}
        textBreakStrategy="balanced"
        className={joinClasses("text-center text-xs web:text-balance", !isHere && "text-foreground-muted")}
      >
        {tool.title}
      </AppText>
    </Pressable>
  )
}

/** All tools: two large ones, and the others in rows of four. */
export function ToolGrid() {
  const open = useOpenTool()
  return (
    <View className="gap-3">
      <View className="flex-row gap-3">
        {FEATURED_TOOLS.map((tool) => (
          <FeaturedToolTile key={tool.key} tool={tool} onPress={() => open(tool.key)} />
        ))}
      </View>
      <View className="flex-row flex-wrap">
        {GRID_TOOLS.map((tool) => (
          <GridTile key={tool.key} tool={tool} onPress={() => open(tool.key)} />
        ))}
      </View>
    </View>
  )
}
