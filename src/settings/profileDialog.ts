/*
 * Backs the dialog in which tax profiles are searched, added and deleted. The `parts` table gives
 * each of the four lists its field, its masters on offer and its name lookup, and `Part` and
 * `ProfilePicks` are derived from those fields. Whole rates are gathered in the picks that the
 * screen hands in; `add` reduces them to ids, has the name checked and sends the profile. The
 * picks are emptied only once that sending has succeeded.
 */
import { install } from '@/state/scope'
import { showForAWhile } from '@/frame/dialogs/passingText'
import { searchFilter } from '@/frame/finding/searchFilter'
import { AppSettingDataSvc } from './AppSettingDataSvc'
import type { Profile, Rate } from '@/documents/masters'
import { createMasterDialog, type MasterScreen } from './masterDialog'

const { getAllTaxes, getAllCharges, getTaxName, getChargesName } = AppSettingDataSvc

/** The four lists of a profile, each with the masters it takes. */
const parts = [
  {
    field: 'normalTaxes',
    label: 'Normal tax',
    heading: 'Normal Tax:',
    offered: getAllTaxes,
    nameOf: getTaxName,
  },
  {
    field: 'preparedTaxes',
    label: 'Prepared tax',
    heading: 'Prepared Tax:',
    offered: getAllTaxes,
    nameOf: getTaxName,
  },
  {
    field: 'liquorTaxes',
    label: 'Liquor tax',
    heading: 'Liquor Tax:',
    offered: getAllTaxes,
    nameOf: getTaxName,
  },
  { field: 'charges', label: 'Charges', heading: 'Charges:', offered: getAllCharges, nameOf: getChargesName },
] as const

type Part = (typeof parts)[number]['field']

/** What has been picked for the next profile. */
export type ProfilePicks = Record<Part, Rate[]>

/**
 * Gives new arrays on each call, since `pick` pushes into them: a shared constant would still hold
 * the old picks after a reset.
 */
export const noPicks = (): ProfilePicks => ({
  normalTaxes: [],
  preparedTaxes: [],
  liquorTaxes: [],
  charges: [],
})

const refusalDuration = 5000
const idsOf = (rates: Rate[]): number[] => rates.map(({ id }) => id)

export type ProfileScope = ReturnType<typeof profileDialog>

/** Profiles are added and deleted. The picks belong to the screen: they outlast a dialog that is closed half-way. */
export function profileDialog(screen: MasterScreen & { profilePicks: ProfilePicks }) {
  const scope = install(
    createMasterDialog(screen, () => ({ name: '', description: undefined as string | undefined })),
    {
      parts,
      profilePicks: screen.profilePicks,
      refusals: {} as Partial<Record<Part, string>>,
      search: { text: '' },
      get found(): readonly Profile[] {
        return searchFilter(AppSettingDataSvc.getAllProfiles(), scope.search.text)
      },
      getSlabName: AppSettingDataSvc.getSlabName,

      pick(part: Part, rate: Rate): void {
        const picks = scope.profilePicks[part]
        // The same id or the same name counts as a duplicate: with { id: 3, name: 'GST' } picked,
        // { id: 7, name: 'GST' } is refused too. The check covers one list only, so a tax can be
        // both a normal and a liquor tax.
        if (!picks.some(({ id, name }) => id === rate.id || name === rate.name)) return void picks.push(rate)
        showForAWhile(scope.refusals, part, `${rate.name} is already added `, refusalDuration)
      },
      // The position is an index into the list as it is now; later picks move down by one after
      // each removal.
      unpick: (part: Part, position: number) => void scope.profilePicks[part].splice(position, 1),

      async add(): Promise<void> {
        const { normalTaxes, preparedTaxes, liquorTaxes, charges } = scope.profilePicks
        const profile = {
          ...scope.form,
          name: scope.form.name.trim(),
          slab: 0,
          normalTaxes: idsOf(normalTaxes),
          preparedTaxes: idsOf(preparedTaxes),
          liquorTaxes: idsOf(liquorTaxes),
          charges: idsOf(charges),
        }
        // When the check fails, form and picks stay as they are, so the entry can be corrected.
        if (!scope.isNew('profile', profile)) return
        const create = () => AppSettingDataSvc.createProfiles(profile)
        if (await scope.send(create, 'New profile successfully added'))
          Object.assign(scope.profilePicks, noPicks())
      },
      remove: (profile: Profile): Promise<boolean> =>
        scope.send(() => AppSettingDataSvc.deleteProfiles(profile), 'Profile succesfully deleted'),
    },
  )
  return scope
}
