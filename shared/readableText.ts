export { readableText } from "@quarnix/contracts/readableText"
