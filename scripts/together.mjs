import { spawn } from 'node:child_process'

const run = name => new Promise((resolve) => {
  const child = spawn('npm', ['run', '--silent', name], { shell: process.platform === 'win32' })
  let output = ''
  for (const stream of [child.stdout, child.stderr]) stream.on('data', text => (output += text))
  child.on('close', (code) => {
    code ??= 1 // The system has ended the check, for example because the memory was full.
    console.log(`${code ? '✗' : '✓'} ${name}\n${output}`)
    if (code) process.exit(code)
    resolve()
  })
})

await Promise.all(process.argv.slice(2).map(run))
