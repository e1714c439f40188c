/*
 * Measures how soon the CRM and a campaign open, and how fast the customer searches of a campaign
 * and a visit answer a key press. The timed openings start from another screen, and whatever
 * prepares a run stays outside its time.
 */
import { crmService } from '@/crm/crmService'
import { go } from '@/frame/navigation/navigation'
import { keyPressLimits, laidOut, open, slowestKeyPress, timed, type Measurements } from '../till'

const typed = ['a', 'an', 'anu', 'anu ', 'anu r', '9', '98', '980', '9800', '']

/**
 * The element must be there: without it the run fails here, instead of timing a screen in the
 * wrong state.
 */
const click = (selector: string) => document.querySelector<HTMLElement>(selector)!.click()

export default {
  'The CRM with its counts': {
    limit: 100,
    run: async () => {
      // Leaves the CRM first, as its counts would otherwise be found at once in a later round.
      await go('app.permitted_modules')
      return timed(() => open('app.promo', '.news-count'))
    },
  },
  'Who has not come for a month, with their message': {
    limit: 100,
    run: async () => {
      await go('app.promo')
      crmService.setBbcCmp(true)
      return timed(() => open('app.campaign', '.switch'))
    },
  },
  'A key press among the customers of a campaign, the slowest of ten': {
    ...keyPressLimits,
    run: async () => {
      crmService.init()
      await open('app.campaign', '.marks')
      click('.marks > .hide')
      await laidOut()
      return slowestKeyPress('Tags :', typed)
    },
  },
  'A key press among the customers of a visit, the slowest of ten': {
    ...keyPressLimits,
    run: async () => {
      await open('app.visit', '.pick-card')
      return slowestKeyPress('Search here', typed)
    },
  },
} satisfies Measurements
