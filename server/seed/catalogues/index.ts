/*
 * Gives each kind of shop its catalogue; the `Record` type makes a kind without one a compile
 * error.
 */
import type { ShopKind } from '../../appTypes'
import type { Catalogue } from './catalogue'
import { crm, lodging, petrolbunk } from './others'
import { pharmacy } from './pharmacy'
import { restaurant } from './restaurant'
import { retail } from './retail'
import { salon } from './salon'

export const catalogues: Record<ShopKind, Catalogue> = {
  retail,
  restaurant,
  lodging,
  petrolbunk,
  pharmacy,
  crm,
  salon,
}
