import { extendTailwindMerge } from "tailwind-merge"

const isSafeAreaSpacing = (value: string) => /^safe(-(or|offset)-.+)?$/.test(value)

/**
 * Joins class lists in order, skipping what is false or absent. Where two classes set the same
 * property the later one stays, so that a caller's class wins over a component's own.
 */
export const joinClasses = extendTailwindMerge<"border-curve">({
  extend: {
    theme: {
      text: ["3xs", "2xs"],
      spacing: [isSafeAreaSpacing]
    },
    classGroups: {
      "font-weight": ["font-orvel-medium", "font-orvel-semibold", "font-orvel-bold"],
      // Without a group of their own these would pass for border colours.
      "border-curve": ["border-continuous", "border-circular"]
    }
  }
})
