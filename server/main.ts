import { createServer, readSettings } from './app'
import { ACCOUNTS } from './seed/accounts'

const settings = readSettings()
const server = await createServer(settings)
const address = await server.listen({ host: settings.host, port: settings.port }).catch((error) => {
  console.error(
    error.code === 'EADDRINUSE'
      ? `Port ${settings.port} is taken. Choose another: PORT=${settings.port + 1} npm start`
      : error,
  )
  process.exit(1)
})

console.log(`
Vexa陪练  ${address}
in a phone's frame: ${address}/frame.html

Sign in with any of these, password ${settings.password}, SMS code ${settings.smsCode}:
${ACCOUNTS.map(({ phone, who }) => `  ${phone}  ${who}`).join('\n')}
`)
