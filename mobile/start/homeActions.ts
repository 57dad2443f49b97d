/** The buttons of the first screen, from the left. */
export const HOME_ACTIONS = [
  { accessibilityLabel: "计算器", icon: "function" },
  { accessibilityLabel: "电脑", icon: "desktopcomputer" },
  { accessibilityLabel: "退出登录", icon: "person.crop.circle" }
] as const
