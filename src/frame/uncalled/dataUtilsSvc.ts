import { utilsSvc } from '../utilsSvc'

/** What kind of document an id belongs to. */
export const dataUtilsSvc = {
  /** "category" of "category_4"; ids without a type are their own. */
  getDocType: (id: string): string => utilsSvc.getConfigType(id) || id,
  isDesignDoc: (id: string): boolean => id.startsWith('_'),
}
