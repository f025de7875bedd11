import { once } from 'node:events'
import { createServer as createSocket } from 'node:net'
import { createServer, readSettings } from './app'
import { ACCOUNTS } from './seed/accounts'

const settings = readSettings()
const { host, port, deskPort } = settings

// before the data is touched: `--fresh` would clear what a server that runs here already works with
const trial = createSocket().listen({ host, port })
await once(trial, 'listening').catch((error) => {
  console.error(
    error.code === 'EADDRINUSE' ? `Port ${port} is taken. Choose another: PORT=${port + 1} npm start` : error,
  )
  process.exit(1)
})
await new Promise((resolve) => trial.close(resolve))

const server = await createServer(settings)
const address = await server.listen({ host, port })
const desk =
  deskPort && (await server.desk.listen({ host: '127.0.0.1', port: deskPort }).catch((error: Error) => error.message))

console.log(`
Vexa陪练  ${address}
in a phone's frame: ${address}/frame.html
${desk ? `the staff's desk: ${desk}\n` : ''}
Sign in with any of these, password ${settings.password}, SMS code ${settings.smsCode}:
${ACCOUNTS.map(({ phone, who }) => `  ${phone}  ${who}`).join('\n')}
`)
