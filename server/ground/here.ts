import type { FastifyRequest } from 'fastify'

const OWN_ADDRESS = /^(::ffff:)?127\.|^::1$/
const OWN_NAME = /^(localhost|127\.\d+\.\d+\.\d+|\[::1\])(:\d+)?$/
/** What a proxy adds. */
const PASSED_ON = /^(forwarded|via|x-real-ip|x-forwarded-.*)$/

/** Whether an address leads to whoever opens it. */
export const isOwnName = (host: string) => OWN_NAME.test(host)
const isOwnPage = (origin: string) => URL.canParse(origin) && isOwnName(new URL(origin).host)

/**
 * Whether somebody at this machine asks: no proxy for others, nor a page of others that a browser here shows, under a name
 * that only leads here or under its own.
 */
export const isHere = ({ ip, host, headers }: FastifyRequest): boolean =>
  OWN_ADDRESS.test(ip) &&
  isOwnName(host) &&
  (!headers.origin || isOwnPage(headers.origin)) &&
  !Object.keys(headers).some((name) => PASSED_ON.test(name))
