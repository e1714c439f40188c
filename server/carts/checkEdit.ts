import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Doc } from '../storage/store'
import { transactionNumber } from '../transactionNumber'

/** An edit replaces the very bill that was loaded, and only while nobody else has changed that one. */
export async function checkEdit({ maindb }: Shop, edited: Doc | undefined, idToEdit: unknown): Promise<void> {
  const loaded = edited ? transactionNumber(edited._id) : 0
  if (loaded !== (idToEdit ? transactionNumber(idToEdit) : 0)) {
    throw new Refusal('This is not the bill that was loaded for the edit: please load it again')
  }
  if (edited && (await maindb.get(edited._id))?._rev !== edited._rev) {
    throw new Refusal('The stored bill has changed meanwhile: please load it again')
  }
}
