/*
 * Answers requests for single app settings from a fixed table of texts, and refuses keys that
 * aren't in it.
 */
import { FullAnswer, Refusal, type Sandbox } from '../http.ts'

const values: Record<string, string> = {
  'cy.jump.url': 'sandbox:/catering-platform/',
  'cy.tenant': '1',
  'service.hotline': '0571-86660100',
  'icpNumber': '浙ICP备2026012345号-1A',
  'copyrightInformation': '© 2026 Welmo 社区生活服务平台 版权所有',
}

export function config({ get }: Sandbox) {
  get('/app/config/configKey/:key', ({ params }) => {
    // `hasOwn` also refuses inherited names such as `constructor`, which a plain lookup would
    // find.
    if (!Object.hasOwn(values, params.key)) throw new Refusal('参数不存在')
    // The value travels in `msg`.
    return new FullAnswer({ msg: values[params.key] })
  })
}
