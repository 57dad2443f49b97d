/** User name, password, query and fragment of an address can each be a secret. */
const ADDRESS = /((?:https?|wss?|file):\/\/)(?:[^\s)/?#]*@)?([^\s)?#]*)[^\s)]*/g

/** The text with every address in it reduced to scheme, host, port and path. */
export const withoutUrlSecrets = (text: string) => text.replace(ADDRESS, "$1$2")
