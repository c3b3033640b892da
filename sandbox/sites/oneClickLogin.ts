import { readBody, type Sandbox } from '../http.ts'

/** The phone numbers of SIM cards. In real life, only the phone company knows them. */
const simCards = new Map([['simulated', '13800000001']])

/**
 * Simulates the server that signs users in with the phone number of their SIM card. `/agreement` opens the app's privacy policy, to which
 * the phone company's login page links.
 */
export function oneClickLogin({ world, site }: Sandbox) {
  site('/cloud/one-click-login', async (request, response) => {
    const phone = simCards.get((await readBody(request)).simCard)
    const answer = phone ? { code: 200, data: { token: world.tokenFor(phone) } } : { code: 30007, msg: '授权已失效' }
    response.setHeader('Content-Type', 'application/json; charset=utf-8')
    response.end(JSON.stringify(answer))
  })
  site('/agreement', (_request, response) =>
    response.writeHead(302, { Location: '/#/pagesSub/agreement/privacy-policy' }).end())
}
