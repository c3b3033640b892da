/*
 * Looks up the SIM card named in the request body and answers with a login token for its phone
 * number, or with code 30007 if the card is unknown; /agreement redirects to the privacy policy.
 */
import { readBody, type Sandbox } from '../http.ts'

const simCards = new Map([['simulated', '13800000001']])

export function oneClickLogin({ world, site }: Sandbox) {
  site('/cloud/one-click-login', async (request, response) => {
    const phone = simCards.get((await readBody(request)).simCard)
    const answer = phone ? { code: 200, data: { token: world.createToken(phone) } } : { code: 30007, msg: '授权已失效' }
    response.setHeader('Content-Type', 'application/json; charset=utf-8')
    response.end(JSON.stringify(answer))
  })
  site('/agreement', (_request, response) =>
    response.writeHead(302, { Location: '/#/pagesSub/agreement/privacy-policy' }).end())
}
