import { path, request } from '@/api/request'

/** The text is HTML. */
export const getAgreement = async (key: string) =>
  (await request({ url: path`/app/agreement/getContextByKey/${key}`, isReadOnly: true })).msg
