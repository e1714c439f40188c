import { ref, watch } from 'vue'
import type { HttpReply } from '@/api/http'
import { utilsSvc } from '@/frame/utilsSvc'
import type { Master } from '@/documents/masters'

/**
 * A copy of a stored master for its form. It follows the stored one until something is typed. From then on it stays as
 * it was begun, revision included: by that a change of another till is noticed, which the server would replace.
 */
export function createMasterEdit<M extends Master>(stored: () => M | undefined) {
  const copy = ref<M>()
  let begun = ''

  function begin(master = stored()): void {
    copy.value = master && utilsSvc.clone(master)
    begun = JSON.stringify(copy.value)
  }
  const isTouched = () => JSON.stringify(copy.value) !== begun

  watch(
    stored,
    (master) => {
      if (!master || master.id !== copy.value?.id || !isTouched()) begin(master)
    },
    { immediate: true, flush: 'sync' },
  )
  return {
    get copy(): M | undefined {
      return copy.value as M | undefined
    },
    async save(update: (master: M) => Promise<HttpReply>): Promise<HttpReply> {
      if (stored()?._rev !== copy.value?._rev)
        throw 'This entry was changed meanwhile. Please look at it again'
      return update(copy.value as M)
    },
    /** After a change was sent, taken or not: what is stored now counts, as soon as it is here. */
    sent(): void {
      begun = JSON.stringify(copy.value)
      if (stored()?._rev !== copy.value?._rev) begin()
    },
  }
}
