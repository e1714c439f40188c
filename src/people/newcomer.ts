import { watch } from 'vue'
import { fullName, type AnyPerson } from '@/documents/person'

const patience = 5000

/**
 * The server does not say which number it gave to somebody: it is who comes into the register, from now on, under that
 * name. None when the shop's data comes very slowly.
 */
export function newcomer(people: () => readonly AnyPerson[], name: string) {
  const known = new Set(people().map(({ person_id }) => person_id))
  const find = () => people().find((person) => !known.has(person.person_id) && fullName(person) === name)

  return (): Promise<AnyPerson | undefined> =>
    new Promise((resolve) => {
      const end = () => {
        stop()
        resolve(find())
      }
      const stop = watch(find, end)
      if (find()) end()
      else setTimeout(end, patience)
    })
}
