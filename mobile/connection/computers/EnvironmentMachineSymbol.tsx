import type { EnvironmentMachineKind } from "@quarnix/contracts/environment/environmentDescriptor"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"

const MACHINES: Readonly<
  Record<EnvironmentMachineKind, { readonly symbol: SymbolName; readonly label: string }>
> = {
  server: { symbol: "server.rack", label: "服务器" },
  cloud: { symbol: "cloud", label: "云端虚拟机" },
  linux: { symbol: "terminal", label: "Linux/WSL" },
  desktop: { symbol: "desktopcomputer", label: "电脑" },
  laptop: { symbol: "laptopcomputer", label: "笔记本电脑" },
  "mac-mini": { symbol: "macmini", label: "迷你电脑" },
  "mac-studio": { symbol: "macstudio", label: "工作站" }
}

/** The symbol for the kind of machine that a computer is. */
export function EnvironmentMachineSymbol({
  kind,
  size,
  tintColorClassName
}: {
  readonly kind: EnvironmentMachineKind
  readonly size: number
  readonly tintColorClassName: string
}) {
  const { label, symbol } = MACHINES[kind]
  return (
    <SymbolView
      name={symbol}
      size={size}
      type="monochrome"
      tintColorClassName={tintColorClassName}
      accessibilityLabel={label}
    />
  )
}
