/*
 * The example configuration for nginx is tried out with a real nginx in front of the sandbox.
 * startServer adapts the example to a free local port and a temporary folder, and returns the
 * site's address with a function to stop it. The test then opens the app through that server with
 * an avatar that is extremely slow to draw, and checks the headers of pictures and of the server's
 * answers.
 */
import { spawn } from 'node:child_process'
import { existsSync, mkdtempSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer, type AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { filesOf } from '../sandbox/ground/oss.ts'
import { expect, topPage, signInAs, test } from './app.ts'

const nginx = '/usr/sbin/nginx'

/**
 * Port 0 lets the system choose a free port. The probe is closed before the number is returned,
 * because nginx must be able to listen there itself.
 */
async function findPort() {
  const server = createServer()
  await new Promise<void>(done => server.listen(0, done))
  const { port } = server.address() as AddressInfo
  await new Promise(done => server.close(done))
  return port
}

/**
 * The paths dist and deploy/nginx.conf are relative, so the tests must start in the project's
 * folder and the app must be built already.
 */
async function startServer(sandboxUrl: string) {
  const port = await findPort()
  const folder = mkdtempSync(join(tmpdir(), 'nginx-'))
  symlinkSync(resolve('dist'), join(folder, 'welmo'))
  // These are plain text replacements, and one that finds nothing changes nothing without an
  // error, so they must be kept in step with the wording of the example. The app moves from a
  // subfolder to the root: "location /welmo/assets/" becomes "location /assets/" and "location
  // /welmo/" becomes "location /".
  const example = readFileSync('deploy/nginx.conf', 'utf8')
    .replaceAll('listen 443 ssl', `listen ${port}`)
    .replace(/^ *ssl_.*$/gm, '')
    .replaceAll('services.internal:8080', new URL(sandboxUrl).host)
    // The sandbox would compress its answers itself.
    .replaceAll('proxy_set_header Host', 'proxy_set_header Accept-Encoding ""; proxy_set_header Host')
    .replace(/location \/welmo\/(assets\/)?/g, 'location /$1')
    .replace(/root \/var\/www;/g, `root ${folder}/welmo;`)
    .replace('server_name welmo.example', 'server_name localhost')
  // With the daemon turned off, nginx stays the child process that stop() ends. Its pid, log and
  // temporary files go into the test's own folder.
  writeFileSync(join(folder, 'nginx.conf'), `
    daemon off; user root; pid ${folder}/pid; events {}
    http {
      include /etc/nginx/mime.types; access_log off; client_body_temp_path ${folder}/body; proxy_temp_path ${folder}/proxy; ${example}
    }`)
  const server = spawn(nginx, ['-e', `${folder}/log`, '-c', `${folder}/nginx.conf`], { stdio: 'inherit' })
  // Until nginx listens, fetch rejects; the second callback turns that into false, so the poll
  // goes on.
  await expect.poll(() => fetch(`http://localhost:${port}/`).then(({ ok }) => ok, () => false)).toBe(true)
  return { site: `http://localhost:${port}`, stop: () => server.kill() }
}

/**
 * Each level draws the one below it ten times, so level 7 stands for 10^7, or ten million,
 * rectangles in a very short file.
 */
const boxes = [1, 2, 3, 4, 5, 6, 7].map(level => `<g id="a${level}">${`<use href="#a${level - 1}" x="1"/>`.repeat(10)}</g>`).join('')
const endlessPicture = `<svg xmlns="http://www.w3.org/2000/svg"><g id="a0"><rect width="9" height="9" opacity=".5"/></g>${boxes}</svg>`

test('a picture that takes for ever to draw doesn\'t block the app, and the mall\'s QR codes open the mall', async ({
  page, sandbox, baseURL,
}) => {
  test.skip(!existsSync(nginx), 'nginx isn\'t installed')
  const { site, stop } = await startServer(baseURL!)
  try {
    // The key and ossId match the avatar set below, and both are in place before the app loads the
    // account.
    filesOf(sandbox.world).set('endless', {
      ossId: 'endless', url: `${site}/oss/endless.svg`, originalName: 'me.svg', type: 'image/svg+xml', content: Buffer.from(endlessPicture),
    })
    sandbox.world.users[0].avatar = 'endless'
    await signInAs(page, '13800000001')
    const sent = page.waitForResponse(/endless\.svg/)
    await page.goto(`${site}/#/pages/mime/mime`)
    // The picture must have been delivered before the click, or the test would show nothing about
    // its drawing.
    await sent
    await topPage(page).getByText('王晓梅').click()
    // The page can change only if the app still reacts to the click while the picture is pending.
    await expect(topPage(page)).not.toHaveAttribute('data-page', 'pages/mime/mime')
    // Asked under this host, the uploaded picture must come as plain text, which browsers don't
    // draw as an SVG image. The logo from the cdn path below keeps its image type.
    const headers = { host: 'api.welmo.example', origin: 'https://welmo.example' }
    expect((await page.request.get(`${site}/oss/endless.svg`, { headers })).headers())
      .toMatchObject({ 'content-type': 'text/plain', 'access-control-allow-origin': headers.origin })
    expect((await page.request.get(`${site}/cdn/common/logo.png`)).headers()['content-type']).toBe('image/svg+xml')
    // The adapted configuration empties Accept-Encoding towards the sandbox, so the compression
    // seen here is done by nginx. The host is passed as a message to name the failing case.
    for (const host of ['localhost', headers.host]) {
      const answer = await page.request.get(`${site}/app-api/app/navigation/config`, { headers: { host } })
      expect(answer.headers()['content-encoding'], host).toBe('gzip')
    }

    await page.goto(`${site}/pages/activity/status/index?gt=1&pt=2`)
    await expect(page).toHaveTitle(/商城|拼团/)
  } finally {
    // This also runs after a failed check, so no nginx is left behind.
    stop()
  }
})
