export { webCipher as cipher } from "@quarnix/shared/crypto/webCipher"
