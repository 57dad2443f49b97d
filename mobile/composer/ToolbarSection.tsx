import { DEFAULT_RUNTIME_MODE } from "@quarnix/contracts/orchestration/turnInputs"
import { useState } from "react"
import { View } from "react-native"
import { RuntimeModeRow } from "../models/RuntimeModeRow"
import { showTopToast } from "../theme/overlays/topToast"
import { AppText } from "../theme/text/AppText"
import { RowGroup } from "../theme/views/rows/RowGroup"
import { ComposerToolbarButton } from "./toolbar/ComposerToolbarButton"
import { ComposerToolbarScroller } from "./toolbar/ComposerToolbarScroller"
import {
  ComposerInlineControl,
  WideActionButton,
  WideModelControl,
  WideRoundButton,
  WideToolbarRow
} from "./toolbar/WideComposerControls"

const CASE = "张伟诉远景科技有限公司劳动争议"

const press = () => showTopToast("已按下")

/** The controls of a composer in their wide look, a row of buttons that scrolls, and what a task's settings may hold. */
export function ToolbarSection() {
  const [isRunning, setIsRunning] = useState(false)
  const [isOpen, setIsOpen] = useState(false)
  const [mode, setMode] = useState(DEFAULT_RUNTIME_MODE)
  return (
    <View className="gap-6">
      <View className="rounded-2xl border border-border-subtle bg-card">
        <AppText className="px-4 pt-4 text-base text-foreground-muted">继续当前会话…</AppText>
        <WideToolbarRow>
          <WideRoundButton accessibilityLabel="添加附件" icon="plus" onPress={press} />
          <ComposerInlineControl
            label={CASE}
            icon="folder"
            isSelected
            givesWay
            chevron="right"
            onPress={press}
          />
          <WideModelControl model={{ slug: "kimi-k3", label: "Kimi K3" }} onPress={press} />
          <View className="flex-1" />
          <WideRoundButton accessibilityLabel="语音输入" icon="mic" onPress={press} />
          <WideActionButton
            accessibilityLabel={isRunning ? "停止助手" : "发送"}
            icon={isRunning ? "stop.fill" : "arrow.up"}
            variant={isRunning ? "danger" : "primary"}
            onPress={() => setIsRunning(!isRunning)}
          />
        </WideToolbarRow>
      </View>
      <View className="flex-row flex-wrap items-center gap-2">
        <ComposerInlineControl label="办公室电脑" icon="desktopcomputer" />
        <ComposerInlineControl label="选择案件" icon="folder" chevron="down" disabled onPress={press} />
        <WideActionButton
          accessibilityLabel="不能发送"
          icon="arrow.up"
          variant="primary"
          disabled
          onPress={press}
        />
      </View>
      <View className="flex-row rounded-2xl bg-card p-3">
        <ComposerToolbarScroller>
          <ComposerToolbarButton
            label="筛选"
            icon="line.3.horizontal.decrease"
            isActive={isOpen}
            onPress={() => setIsOpen(!isOpen)}
          />
          <ComposerToolbarButton label={CASE} icon="folder" onPress={press} />
          <ComposerToolbarButton
            label="开始"
            icon="arrow.up"
            variant="primary"
            hasChevron={false}
            onPress={press}
          />
          <ComposerToolbarButton label="开始" variant="primary" hasChevron={false} disabled onPress={press} />
          <ComposerToolbarButton
            label="停止"
            icon="stop.fill"
            variant="danger"
            hasChevron={false}
            onPress={press}
          />
          <ComposerToolbarButton
            accessibilityLabel="更多"
            icon="ellipsis"
            hasChevron={false}
            onPress={press}
          />
        </ComposerToolbarScroller>
      </View>
      <RowGroup title="选项">
        <RuntimeModeRow mode={mode} onChange={setMode} />
      </RowGroup>
    </View>
  )
}
