import type { FastifyRequest } from 'fastify'

const OWN_ADDRESS = /^(::ffff:)?127\.|^::1$/
const OWN_NAME = /^(localhost|127\.\d+\.\d+\.\d+|\[::1\])(:\d+)?$/
/** What a proxy adds. */
const PASSED_ON = /^(forwarded|via|x-real-ip|x-forwarded-.*)$/

/** Whether somebody at this machine asks, and no proxy for others, nor a page under a name that only leads here. */
export const isHere = ({ ip, host, headers }: FastifyRequest): boolean =>
  OWN_ADDRESS.test(ip) && OWN_NAME.test(host) && !Object.keys(headers).some((name) => PASSED_ON.test(name))
