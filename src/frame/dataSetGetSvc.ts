import { reactive } from 'vue'

const holder = () => {
  const held = reactive({
    data: '' as unknown,
    get: () => held.data,
    set(value: unknown) {
      held.data = value
    },
  })
  return held
}

/** For callers to come: what one screen leaves for the next. */
export const dataSetGetSvc = { purchaseOrderDataForSale: holder(), customerId: holder() }
