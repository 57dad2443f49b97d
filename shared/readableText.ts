export { readableText, withUnit } from "@quarnix/contracts/readableText"
