import { createHash } from 'node:crypto'
import { DAY, HOUR, MINUTE } from '../../src/data/durations'
import type { Store } from '../backend/store'
import { limitOf, placeOf } from '../ground/limits'
import { Refusal } from '../ground/refusal'

const GUESSES_KEPT = 10 * MINUTE
/** Of one address for one number. */
const MOST_GUESSES = 20
/** Of one address for all numbers, or of all addresses for one: nobody alone can lock out somebody else. */
const MOST_IN_ALL = 100
/** Of an address where somebody has signed in before, for their number in an hour: a class that guesses locks nobody out. */
const MOST_AT_HOME = 100
/** Of one address for one number in a day: three thousand would find what most children choose. */
const MOST_OF_DAY = 300
/** So many wrong ones of an address are forgiven for each phone that proves itself there: a school may sign up at once. */
const FORGIVEN = 3
/** Wrong codes of everybody in a day: one code opens all accounts, and a million tries would find it. */
const MOST_CODES = 1000
/** After that an address has so many, and each phone that has signed in there: whoever guesses locks out nobody else. */
const MOST_CODES_THEN = 3
/**
 * Codes that one address has sent in an hour to phones which don't prove themselves there: each costs money. Those of phones
 * with an account are counted by themselves, so that nobody is kept from signing in by numbers that somebody makes up.
 */
const MOST_SENT = 300
/** Of these to one phone, which would ring all night. */
const MOST_TO_ONE = 10

/** Somebody at an address says that a phone is theirs. Whom others lock out by guessing passwords still comes in by a code. */
interface Claim {
  phone: string
  address: string
  by: 'code' | 'password'
}

/** Counts wrong codes and passwords, since guessing goes on for ever otherwise, and the codes that are sent. */
export function guessesOver(store: Store, hasAccount: (phone: string) => boolean) {
  const codesSent = limitOf(1, MINUTE)
  const codesSentHere = limitOf(MOST_SENT, HOUR)
  const codesUnused = limitOf(1, HOUR)
  const codesToOne = limitOf(MOST_TO_ONE, HOUR)
  const guesses = limitOf(MOST_GUESSES, GUESSES_KEPT)
  const guessesInAll = limitOf(MOST_IN_ALL, GUESSES_KEPT)
  const guessesAtHome = limitOf(MOST_AT_HOME, HOUR)
  const guessesOfDay = limitOf(MOST_OF_DAY, DAY)
  const proofs = limitOf(1, GUESSES_KEPT)
  const wrongCodes = limitOf(MOST_CODES, DAY)
  const wrongCodesHere = limitOf(MOST_CODES_THEN, DAY)

  function placesOf({ phone, address }: Omit<Claim, 'by'>) {
    const place = placeOf(address)
    return { place, here: `${place} ${phone}` }
  }
  const senderOf = (place: string, phone: string) => `${place} ${hasAccount(phone) ? 'known' : 'new'}`
  /** Where somebody has signed in before, also before a restart. */
  const homeOf = (here: string) => createHash('sha256').update(here).digest('hex')
  const isHome = (here: string) => !!store.get('_Home', homeOf(here))

  return {
    check(claim: Claim) {
      const { place, here } = placesOf(claim)
      const { phone, by } = claim
      const isFull = isHome(here)
        ? guessesAtHome.isReached(`${here} ${by}`)
        : guesses.isReached(`${here} ${by}`) || [place, `${phone} ${by}`].some(guessesInAll.isReached)
      if (isFull || guessesOfDay.isReached(`${here} ${by}`)) throw new Refusal(10007, 'too many tries')
      if (by === 'code' && wrongCodes.isReached('') && wrongCodesHere.isReached(isHome(here) ? here : place))
        throw new Refusal(10007, 'too many wrong codes today')
    },
    wrong(claim: Claim) {
      const { place, here } = placesOf(claim)
      const { phone, by } = claim
      for (const tries of [guesses, guessesAtHome, guessesOfDay]) tries.add(`${here} ${by}`)
      for (const one of [place, `${phone} ${by}`]) guessesInAll.add(one)
      if (by === 'password') return
      wrongCodes.add('')
      wrongCodesHere.add(isHome(here) ? here : place)
    },
    right(claim: Claim) {
      const { place, here } = placesOf(claim)
      if (!isHome(here)) store.create('_Home', {}, { objectId: homeOf(here) })
      // whoever knows it needn't search for it
      if (claim.by === 'code') wrongCodesHere.add(place, -FORGIVEN)
      if (codesUnused.isReached(here)) {
        for (const sent of [codesUnused, codesToOne]) sent.add(here, -1)
        codesSentHere.add(senderOf(place, claim.phone), -1)
      }
      if (proofs.isReached(here)) return
      proofs.add(here)
      guessesInAll.add(place, -FORGIVEN)
    },
    /** Refuses a code that nobody should be sent now. */
    send(phone: string, address: string) {
      if (codesSent.isReached(phone)) throw new Refusal(10007, 'a code a minute')
      const { place, here } = placesOf({ phone, address })
      const sender = senderOf(place, phone)
      if (codesSentHere.isReached(sender) || codesToOne.isReached(here)) throw new Refusal(10010, 'too many codes')
      codesSent.add(phone)
      codesSentHere.add(sender)
      for (const sent of [codesUnused, codesToOne]) sent.add(here)
    },
  }
}
