/*
 * Lets the rules for points be edited in a dialog, on a copy of the one stored record. Opening a
 * kind of rule clones the record into the scope, bands are added and removed there, and nothing
 * reaches the server until the copy is saved. Before that, the copy is held against the stored
 * record, so that a change made elsewhere meanwhile is not overwritten.
 */
import { loyaltyServerApis } from '@/api/loyaltyRulesServerApis'
import type { LoyaltyRules, PointBand } from '@/documents/loyalty'
import { go, stateParams } from '@/frame/navigation/navigation'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { utilsSvc } from '@/frame/utilsSvc'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { isAsOpened, saveRecord, tell } from '../saveRecord'
import { loyaltyDataSvc } from './loyaltyRulesDataSvc'

export type LoyaltyScope = ReturnType<typeof loyaltyCntrlr>

const kinds = {
  point: 'Loyalty Point Rule',
  redeem: 'Redeem Point Rule',
  visit: 'Visit Point Rule',
}

export type RuleKind = keyof typeof kinds

/**
 * Both ends belong to the band: 1 to 100 and 100 to 200 overlap, 1 to 100 and 101 to 200 do not.
 */
const isWithin = (amount: number, { min, max }: PointBand) => min <= amount && amount <= max
/**
 * The last condition catches a band that encloses the other: with 5 to 50 against 10 to 20,
 * neither 5 nor 50 lies within the other.
 */
const overlaps = (band: PointBand) => (other: PointBand) =>
  isWithin(band.min, other) || isWithin(band.max, other) || (band.min < other.min && band.max > other.max)

/** The rules by which customers get points. */
export function loyaltyCntrlr(screen: RootState) {
  const { from = 'app.promo' } = stateParams()
  rootState.goBack = () => go(from)

  const scope = install(screen, {
    allModules: (Object.keys(kinds) as RuleKind[])
      .filter((key) => (key === 'visit') === (APPCONFIG.appName === 'crm'))
      .map((key) => ({ key, name: kinds[key] })),
    /** A copy of the stored rules, as long as its dialog is open. */
    loyalty: {} as LoyaltyRules,
    rule: {} as Partial<PointBand>,
    state: '' as RuleKind | '',

    get title(): string {
      return scope.state && kinds[scope.state]
    },
    get isReady(): boolean {
      return !!loyaltyDataSvc.getLoyalty()
    },

    get isChanged(): boolean {
      const before = loyaltyDataSvc.getLoyalty()?.pointRuleArray ?? []
      // Compared as text, so the order of the bands counts too, and a missing list equals an empty
      // one.
      return JSON.stringify(scope.loyalty.pointRuleArray ?? []) !== JSON.stringify(before)
    },

    changeState(key: RuleKind): void {
      const stored = loyaltyDataSvc.getLoyalty()
      // Does nothing while a dialog is open, or before the rules have been read, when there is
      // nothing to copy.
      if (scope.state || !stored) return
      const loyalty = { redeemRule: {}, visitRule: {}, ...utilsSvc.clone(stored) }
      Object.assign(scope, { state: key, rule: {}, loyalty })
      void dialog.open()
    },
    close(): void {
      scope.state = ''
      void dialog.close()
    },

    /** False for one that covers amounts of another. */
    addPointRule(): boolean {
      const band = scope.rule as PointBand
      const bands = (scope.loyalty.pointRuleArray ??= [])
      if (bands.some(overlaps(band))) {
        void tell({ title: 'Already Exists', text: 'Rule is already exists' })
        return false
      }
      bands.push(band)
      // Replaced rather than emptied, because the list now holds that very object.
      scope.rule = {}
      return true
    },
    deletePointRule: (index: number) => void scope.loyalty.pointRuleArray?.splice(index, 1),

    /** A band that is typed but not added yet counts, too. */
    async saveLoyalty(): Promise<void> {
      if (!isAsOpened(scope.loyalty, loyaltyDataSvc.getLoyalty())) return
      const { min, max } = scope.rule
      // Both ends must be typed for the band to count, and 0 is a valid end. If it overlaps,
      // `addPointRule` has told the user and nothing is saved.
      if (min !== undefined && max !== undefined && !scope.addPointRule()) return
      await saveRecord(loyaltyServerApis.saveLoyaltyApi, scope.loyalty, scope.close)
    },
  })
  const dialog = screenDialog(() => import('@/screens/LoyaltyRules/rule.vue'), scope)
  return scope
}
