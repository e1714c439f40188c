/*
 * Times three stock reports without their screens; only the first is held to a limit, the others
 * are merely told.
 */
import { inventoryRep } from '@/reports/inventoryRep'
import { timed, type Measurements } from '../till'

export default {
  'The stock of all items': { limit: 100, run: () => timed(() => inventoryRep.getStock()) },
  'The same with what was sold of each': { run: () => timed(() => inventoryRep.getInvRep()) },
  'And of each batch': { run: () => timed(() => inventoryRep.getInvCheckRep()) },
} satisfies Measurements
