import { LONGEST_LIST } from '../../src/data/rooms'

const KINDS = {
  text: { type: 'string', maxLength: 10_000 },
  fields: { type: 'object' },
  list: { type: 'array', items: { type: 'object' }, maxItems: LONGEST_LIST },
}
type Fields = Record<string, keyof typeof KINDS>

/** For a route whose body has these fields, and may have the others. What comes without one is refused by its name. */
export const withBody = (fields: Fields, others: Fields = {}) => {
  const properties = Object.entries({ ...fields, ...others }).map(([name, kind]) => [name, KINDS[kind]])
  return {
    schema: { body: { type: 'object', required: Object.keys(fields), properties: Object.fromEntries(properties) } },
  }
}
