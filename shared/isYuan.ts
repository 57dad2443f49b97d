/** Where nothing is said of a currency, yuan are meant. */
export const isYuan = (currency: string): boolean =>
  /^(?:|CNY|RMB|CNH|yuan|人民币元?|元|[¥￥])$/i.test(currency.trim())
