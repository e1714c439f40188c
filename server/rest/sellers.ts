/*
 * Looks up an employee by name in the user documents and returns the name pair that stands for a
 * seller, refusing unknown names.
 */
import type { Employee } from '@/documents/person'
import { fullName } from '@/documents/person'
import type { Seller } from '../books/books'
import type { Shop } from '../data'
import { Refusal } from '../failures'

export async function sellerNamed({ users }: Shop, name: string): Promise<Seller> {
  const employee = await users.get<Employee>(`org.couchdb.user:${name}`)
  if (!employee) throw new Refusal(`There is no employee "${name}"`)
  return { name, displayName: fullName(employee) }
}
