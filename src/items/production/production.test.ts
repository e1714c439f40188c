/*
 * Tests recipes first by themselves and then through the screens that use them. The first part
 * replaces the item lookup with a handful of made-up goods, so that needs and costs can be checked
 * by hand. The second starts the data services on a practice restaurant and opens one controller
 * after another, with state passing between them through COMMONFUNC, recipeDataSvc and rootState.
 * Its long test depends on the order of its steps, and the last group checks when leaving a screen
 * would ask about lost changes.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import type { Ingredient } from '@/documents/item'
import { COMMONFUNC } from '@/frame/COMMONFUNC'
import { openPopups } from '@/frame/dialogs/popups'
import * as navigation from '@/frame/navigation/navigation'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { rootState, type RootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { eventually } from '@/testing/localDatabases'
import { usePracticeShop } from '@/testing/practiceShop'
import { itemDataSvc, startItemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import { createBomCntrlr } from './createBomCntrlr'
import { createProdPlanCntrlr } from './createProdPlanCntrlr'
import { costed } from './planRows'
import { productionPlanningCntrlr } from './productionPlanningCntrlr'
import { productionPlanningDetailsCntrlr } from './productionPlanningDetailsCntrlr'
import { recipeDataSvc, startRecipeDataSvc } from './recipeDataSvc'
import { costOfIngredients, leadsTo, needsOf } from './recipes'

describe('recipes', () => {
  const [gram, kilo] = [1, 2]
  // The price is for one kilo, the purchase unit, so a price of 10 makes a gram cost 0.01.
  const bought = (name: string, purchasePrice: number) => ({
    name,
    purchasePrice,
    ItemType: 'Ingredient',
    baseUnitId: gram,
    defaultPurchaseUnitId: kilo,
    unitsInfo: {
      [gram]: { factor: 1, purchasePrice: purchasePrice / 1000 },
      [kilo]: { factor: 1000, purchasePrice },
    },
  })
  const use = (ingredientsId: string, orderQuantity: number, unitId = gram): Ingredient => ({
    ingredientsId,
    orderQuantity,
    unitId,
  })
  // The factor is how many grams the ingredients make together: dough turns 4 g of flour into 20
  // g.
  const dish = (name: string, factor: number, ...ingredient_info: Ingredient[]) => ({
    name,
    ItemType: 'Prepared',
    baseUnitId: gram,
    unitsInfo: { [gram]: { factor: 1, purchasePrice: 0 } },
    bomData: { unitId: gram, factor, ingredient_info },
  })
  // The last four are broken on purpose: snake and tail contain each other, lost uses an item that
  // does not exist, and bare has no recipe.
  const goods: Record<string, object> = {
    flour: bought('Flour', 10),
    sugar: bought('Sugar', 5),
    dough: dish('Dough', 20, use('flour', 4)),
    cake: dish('Cake', 1, use('dough', 10), use('flour', 2, kilo), use('sugar', 3)),
    snake: dish('Snake', 1, use('tail', 1)),
    tail: dish('Tail', 1, use('snake', 1)),
    lost: dish('Lost', 1, use('nowhere', 1)),
    bare: { name: 'Bare', ItemType: 'Prepared' },
  }
  // The key doubles as the _id, since ingredients refer to goods by these keys.
  for (const [_id, item] of Object.entries(goods)) Object.assign(item, { _id })
  beforeEach(() => {
    const find = vi.spyOn(itemDataSvc, 'getItemCollectionItemById')
    find.mockImplementation((id) => goods[id] as ItemRecord)
    // Vitest runs a function returned from beforeEach after the test, which gives the real lookup
    // back to the screen tests below.
    return () => find.mockRestore()
  })
  const needs = (...dishes: [string, number][]) =>
    needsOf(dishes.map(([_id, bomQuantity]) => ({ _id, bomQuantity, unitId: gram }))).map(
      ({ item, quantity }) => [item._id, quantity],
    )

  it('counts every ingredient once, down to what is bought', () => {
    // 10 g of dough is half of what the recipe makes, so it takes half of the 4 g of flour.
    expect(needs(['dough', 10])).toEqual([['flour', 2]])
    // Three cakes need 30 g of dough, hence 6 g of flour, and 3 × 2 kilos, hence 6000 g; the
    // separate dough adds 2 g. Dough itself is not listed, because it is made and not bought.
    expect(needs(['cake', 3], ['dough', 10])).toEqual([
      ['flour', 6 + 6000 + 2],
      ['sugar', 9],
    ])
  })

  it.each([
    ['snake', 'Snake is made of itself: Snake, Tail'],
    ['lost', 'An ingredient of Lost is no longer there'],
    ['bare', 'Bare has no bill of materials'],
    ['gone', 'A planned item is no longer there'],
  ])('names what is wrong with %s', (id, message) => expect(() => needs([id, 1])).toThrow(message))

  it('sees that something leads back to a dish at any depth', () => {
    // Tail reaches itself by way of snake, so the search has to look below the first level.
    expect(leadsTo(goods.tail as ItemRecord, 'tail')).toBe(true)
    expect(leadsTo(goods.cake as ItemRecord, 'flour')).toBe(true)
    expect(leadsTo(goods.cake as ItemRecord, 'snake')).toBe(false)
  })

  it('costs a recipe', () => {
    // A kilo of each costs 10 + 5, shared between the 2 units that the recipe makes.
    expect(costOfIngredients([use('flour', 1, kilo), use('sugar', 1, kilo)], 2)).toBe(7.5)
    // A factor of 0 does not divide: 500 g at 0.01 stay 5.
    expect(costOfIngredients([use('flour', 500)], 0)).toBe(5)
    // 4 g of flour make 20 g of dough.
    expect(costOfIngredients([use('dough', 3)], 1)).toBeCloseTo((0.04 / 20) * 3)
    expect(() => costOfIngredients([use('snake', 1)], 1)).toThrow('made of itself')
  })

  it('takes what a plan needs from the oldest stock, at its price', () => {
    // Prices are per kilo, so a gram costs 10 from the first line and 12 from the second.
    const batches = [
      { stockKey: 'a', quantity: 5, purchasePrice: 10_000 },
      { stockKey: 'b', quantity: 4, purchasePrice: 12_000 },
    ]
    const lines = vi.spyOn(itemDataSvc, 'getBatchesByItemId').mockReturnValue({ batches } as never)
    // The item's own quantity is negative while its stock lines hold 9, which shows that the two
    // are read separately: the shortage comes from the item and the cost from the lines.
    const item = { ...goods.flour, quantity: -2 } as never as ItemRecord
    const row = costed({ item, unitId: gram, orderQuantity: 7 })
    // 5 g at 10 and 2 g at 12 make 74. The stock of -2 counts as 0, so all 7 g are short.
    expect(row).toMatchObject({ totalCost: 74, stockQuantity: 0, deficiencyStock: 7 })
    expect(row.batchList.map(({ quantity }) => quantity)).toEqual([5, 2])
    // The lines hold 9 g, and the tenth is charged to the last line as well, at 12.
    expect(costed({ item, unitId: gram, orderQuantity: 10 }).totalCost).toBe(5 * 10 + 5 * 12)
    // The total is the sum of what is shown.
    expect(costed({ item, unitId: gram, orderQuantity: 0.3333 }).totalCost).toBe(3.33)
    lines.mockRestore()
  })
})

describe('in the kitchen', () => {
  usePracticeShop(() => {
    startItemDataSvc()
    startAppSettingDataSvc()
    startRecipeDataSvc()
  }, 'restaurant')

  let shown: EffectScope | undefined
  // Stops the effects of the previous screen before the next one starts, so that one screen at a
  // time is live, as in the app.
  function open<S>(controller: (screen: RootState) => S): S {
    shown?.stop()
    shown = effectScope()
    return shown.run(() => controller(createScope(rootState)))!
  }
  // Looks the item up anew on each call, so a saved recipe shows as soon as the service has it.
  const item = (name: string) => itemDataSvc.getAllItems().find((other) => other.name.startsWith(name))!

  // The list of popups is shared, so it is emptied in place; leftovers would upset the comparison
  // of all texts below.
  beforeEach(() => void (openPopups.length = 0))
  afterEach(() => shown?.stop())

  it('goes from a recipe to an approved plan and back', async () => {
    COMMONFUNC.setSelectedBom({ _id: item('Masala dosa')._id })
    const editor = open(createBomCntrlr)
    editor.addBomIngredients(item('Masala dosa'))
    editor.addBomIngredients(item('Upma'))
    expect(openPopups.map(({ text }) => text)).toEqual([
      'You cannot add same item.',
      'Please create bom first for Upma then add.',
    ])
    // Oil is added twice and becomes one line with quantity 2; flour gets 1.
    for (const name of ['Cooking oil', 'Cooking oil', 'Wheat flour']) editor.addBomIngredients(item(name))
    editor.completeBomData.factor = 0
    await editor.createBom()
    expect(openPopups.at(-1)!.text).toBe('Factor should not be 0 or empty')
    editor.completeBomData.factor = 10
    await editor.createBom()
    await eventually(() => expect(item('Masala dosa').bomData?.factor).toBe(10))

    const cart = open(createProdPlanCntrlr)
    // Upma was refused above for lack of a recipe, so Masala dosa is the one dish counted.
    expect(cart.picker.categories).toMatchObject([{ name: 'Breakfast', count: 1 }])
    cart.addIngredientsToList(item('Masala dosa'))
    cart.selectedBomList[0]!.bomQuantity = 50
    cart.goToProdPlanDetails()
    const details = open(productionPlanningDetailsCntrlr)
    const quantities = () => details.allIngredientsitem.map(({ orderQuantity }) => orderQuantity)
    // The recipe makes 10 and 50 are planned, so its quantities 2 and 1 are taken five times.
    expect(quantities()).toEqual([10, 5])
    details.allIngredientsitem[0]!.orderQuantity = 12
    // Submitting twice at once must still leave a single plan.
    await Promise.all([details.submitProPlaning(), details.submitProPlaning()])
    await eventually(() => expect(recipeDataSvc.getAllPPs()).toHaveLength(1))

    const list = open(productionPlanningCntrlr)
    // The message of success is shown once: opening the list again finds it gone.
    expect(list.msgShown).toBe('Production Planning save successfully!')
    expect(open(productionPlanningCntrlr).msgShown).toBe('')
    list.updateExistingProdPlanning(list.plans[0]!)
    open(createProdPlanCntrlr).goToProdPlanDetails()
    const again = open(productionPlanningDetailsCntrlr)
    // The typed 12 comes back, not the 10 that the recipe would give.
    expect(again.allIngredientsitem[0]!.orderQuantity).toBe(12)
    // Far more than the stock holds, so approving asks first, and closing the popup with true
    // agrees.
    again.allIngredientsitem[0]!.orderQuantity = 1_000_000
    again.approveProdPlan()
    expect(openPopups.at(-1)!.text).toMatch(/^Cooking oil.* donot have enought stock\. Proceed further\.$/)
    openPopups.at(-1)!.close(true)
    await eventually(() => expect(list.plans[0]!.status).toBe('approved'))

    list.filterPpBy('not approve')
    expect(list.plans).toEqual([])
    list.filterPpBy('All')
    list.confirmDeletePp(list.plans[0]!)
    expect(openPopups.at(-1)!.text).toBe('You cant delete approved Prod Plan')
    openPopups.at(-1)!.close(true)
    list.updateExistingProdPlanning(list.plans[0]!)
    // An approved plan cannot be deleted; reverting it sets the status back to create, after which
    // deletePp works.
    await open(productionPlanningDetailsCntrlr).revertApprovedProdPlan()
    await eventually(() => expect(list.plans[0]!.status).toBe('create'))
    await list.deletePp(list.plans[0]!)
    await eventually(() => expect(list.plans).toEqual([]))
  })

  describe('on the way back from a plan', () => {
    // The spy is set while the tests are being collected, but it passes calls through until
    // beforeEach gives it a result of its own.
    const leave = vi.spyOn(navigation, 'go')
    beforeEach(() => {
      leave.mockReset().mockResolvedValue()
      // Both ways of leaving end in the same mock, so no screen really changes and the destination
      // can be read from its calls.
      vi.spyOn(navigation, 'goFromHere').mockReturnValue(leave)
      const planned = (name: string) => {
        const { _id, baseUnitId } = item(name)
        return { item_id: _id, quantity: 2, unitId: baseUnitId, baseUnitId }
      }
      // A list left by an earlier test would take precedence over the plan stored below.
      COMMONFUNC.setSelectedBomListForPP(null)
      recipeDataSvc.setExistingPpData({
        _id: 'pp_1',
        name: 'Lunch',
        ppTimeStamp: 1,
        bomList: [planned('Upma')],
        ingredientList: [{ ...planned('Cooking oil'), batchList: [] }],
        createdTs: 1,
        createdBy: null,
        status: 'create',
        total: 0,
      })
      return () => void leave.mockReset()
    })

    function isAskedOnWayBack() {
      // Goes back as the open screen would, then asks that screen about the very destination it
      // chose.
      void rootState.goBack()
      return rootState.wouldLose!(leave.mock.lastCall![0])
    }

    type Cart = ReturnType<typeof createProdPlanCntrlr>
    it.each<[string, boolean, (cart: Cart) => unknown]>([
      ['nothing', false, () => {}],
      ['a quantity', true, (cart) => (cart.selectedBomList[0]!.bomQuantity = 3)],
      ['all dishes', true, (cart) => cart.clearCart()],
    ])('asks when %s was changed: %s', (_, isAsked, change) => {
      change(open(createProdPlanCntrlr))
      expect(isAskedOnWayBack()).toBe(isAsked)
    })

    type Details = ReturnType<typeof productionPlanningDetailsCntrlr>
    // The pair says whether leaving the details for the cart asks, and whether leaving the cart
    // afterwards does. Name and day travel back with the plan, so they are lost one step later; a
    // changed ingredient is lost at once.
    it.each<[string, [boolean, boolean], (details: Details) => unknown]>([
      ['nothing', [false, false], () => {}],
      ['the name', [false, true], (details) => (details.name = 'Dinner')],
      ['the day', [false, true], (details) => (details.ppTimeStamp = new Date(2))],
      ['what is needed', [true, false], (details) => (details.allIngredientsitem[0]!.orderQuantity = 3)],
    ])('asks where %s is lost', (_, [isAskedAtOnce, isAskedNext], change) => {
      open(createProdPlanCntrlr).goToProdPlanDetails()
      change(open(productionPlanningDetailsCntrlr))
      // Going elsewhere skips the cart, so it loses whatever either step would have lost.
      expect(rootState.wouldLose!('app.reports')).toBe(isAskedAtOnce || isAskedNext)
      expect(isAskedOnWayBack()).toBe(isAskedAtOnce)
      // Opening the cart puts its own goBack and wouldLose into rootState, so the next question is
      // answered by the cart.
      open(createProdPlanCntrlr)
      expect(isAskedOnWayBack()).toBe(isAskedNext)
    })
  })
})
