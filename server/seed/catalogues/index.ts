import type { AppType } from '../../appTypes'
import type { Catalogue } from './catalogue'
import { crm, lodging, petrolbunk } from './others'
import { pharmacy } from './pharmacy'
import { restaurant } from './restaurant'
import { retail } from './retail'

export const catalogues: Record<AppType, Catalogue> = {
  retail,
  restaurant,
  lodging,
  petrolbunk,
  pharmacy,
  crm,
}
