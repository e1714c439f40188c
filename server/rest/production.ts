/*
 * Keeps bills of materials and production plans. A bill of materials is stored inside its prepared
 * item, as bomData of the item's info, while a plan is a record of its own. Saving and approving a
 * plan share savePlan, which differs for them in its message and in whether an approved plan may
 * be changed.
 */
import type { BillOfMaterials, ProductionPlan } from '@/documents/item'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { User } from '../sessions'
import { findItem } from './itemBooks'
import type { Handler, Handlers } from './request'

/** A plan that was never stored has no id yet, nor the times that the shop gives it. */
type SentPlan = Partial<ProductionPlan> & Pick<ProductionPlan, 'status'>

async function findPlan(shop: Shop, id: string | undefined): Promise<ProductionPlan> {
  // Only ids that begin with pp_ are looked up, so a record of another kind is not taken for a
  // plan.
  const plan = id?.startsWith('pp_') ? await shop.maindb.get<ProductionPlan>(id) : undefined
  if (!plan || plan.deleted === '1') throw new Refusal('This plan is no longer there')
  return plan
}

/** Who wrote it and who changed it, in both spellings that clients read. */
function stamps(user: User, stored?: ProductionPlan): Partial<ProductionPlan> {
  // A new plan has been changed by nobody yet, so time and name of the last change are null.
  const time = stored ? Date.now() : null
  const name = stored ? user.name : null
  return {
    createdBy: stored ? stored.createdBy : user.name,
    createdTs: stored?.createdTs ?? Date.now(),
    lastUpdatedTs: time,
    lastUpdatedTS: time,
    updatedBy: name,
    lastUpdatedBy: name,
  }
}

/** A plan only says what is to be made: stock stays as it is. */
const savePlan =
  (done: (plan: SentPlan) => string, changesApproved: boolean): Handler =>
  async ({ shop, user, params }) => {
    const plan = params as SentPlan
    if (!plan.bomList?.length) throw new Refusal('Please choose what is to be made')
    const stored = plan._id ? await findPlan(shop, plan._id) : undefined
    // Approving passes true for changesApproved: otherwise an approval could not be taken back.
    if (stored?.status === 'approved' && !changesApproved) throw new Refusal('This plan is approved already')
    const _id = stored?._id ?? `pp_${shop.registers.nextNumber('pp')}`
    // Stored fields stay unless the request has them, while the stamps and the id overrule
    // whatever was sent.
    shop.maindb.save({ ...stored, ...plan, ...stamps(user, stored), _id })
    return { message: done(plan) }
  }

export const production: Handlers = {
  async 'items/bom'({ shop, params }) {
    const { prepared_item_id, ...more } = params as Partial<BillOfMaterials>
    const item = await findItem(shop, prepared_item_id)
    // info is now the item's info without its bill of materials. Saving it as it is removes the
    // bill.
    const { bomData: _, ...info } = item.info
    // A request with nothing besides prepared_item_id asks for removal.
    const isRemoval = !Object.keys(more).length
    if (isRemoval) {
      shop.maindb.save({ ...item, info })
      return { message: 'Bill of materials deleted' }
    }
    // A missing factor becomes NaN and is refused here as well, like 0 and negative numbers.
    if (!(Number(more.factor) > 0)) throw new Refusal('Factor should not be 0 or empty')
    // Every ingredient is looked up before the save, so a lookup that fails leaves the item
    // unchanged.
    for (const { ingredientsId } of more.ingredient_info ?? []) await findItem(shop, ingredientsId)
    // The bill that was sent replaces the earlier one as a whole; the two are not merged.
    shop.maindb.save({ ...item, info: { ...info, bomData: { ...more, prepared_item_id } } })
    return { message: 'Bill of materials saved' }
  },

  'items/updateProductionPlan': savePlan(() => 'Plan saved', false),
  'items/approveProductionPlan': savePlan(
    ({ status }) => (status === 'approved' ? 'Plan approved' : 'Approval taken back'),
    true,
  ),

  async 'items/deleteProductionPlan'({ shop, params }) {
    const plan = await findPlan(shop, (params as ProductionPlan)._id)
    // The approval has to be taken back first. The deletion itself only marks the plan, which
    // findPlan then no longer finds.
    if (plan.status === 'approved') throw new Refusal('An approved plan cannot be deleted')
    shop.maindb.save({ ...plan, deleted: '1' })
    return { message: 'Plan deleted' }
  },
}
