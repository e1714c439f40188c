/*
 * Describes the kinds of plain master as data: their texts, the one field each has beside the
 * name, the checks, and the requests that list, add, change and delete them. The dialogs read
 * these objects and hold no knowledge of a single kind, so a difference between kinds belongs
 * here. Shared parts are spread into each kind, and whatever is written after the spread would
 * override them. The service functions are handed over without their object and may be called
 * detached, so they must not rely on this.
 */
import { APPCONFIG } from '@/platform/APPCONFIG'
import type { HttpReply } from '@/api/http'
import { AppSettingDataSvc } from './AppSettingDataSvc'
import type { Master, Masters } from '@/documents/masters'
import { isPercent } from './masterDialog'

/** What one plain master or another has beside its name. */
interface Fields<Percent> {
  description?: string
  percent?: Percent
  discount?: Percent
}

/**
 * In the add form a percent is a number and the name may still be missing; a stored master has its
 * name, and its percent may be text.
 */
export type PlainForm = { name?: string } & Fields<number>
/** The text of a changed percent is sent as it was typed. */
export type PlainMaster = Master & Fields<number | string>

/** A kind whose masters have a name and one more field. */
export interface AddedKind {
  /**
   * Names the collection in which a new name is looked up before it is added.
   */
  type: keyof Masters
  /**
   * The key under which form and master hold their second value. The dialogs read that value
   * through it, so it has to match what the requests of the kind expect.
   */
  field: 'description' | 'percent' | 'discount'
  /**
   * Decides whether adding and updating are offered, and is also asked about a value that has not
   * been typed yet, so it must cope with undefined.
   */
  accepts(value: unknown): boolean
  labels: { name: string; field: string }
  hints: { name: string; field?: string }
  /**
   * The parameter is never so that requests with different form types all fit this one interface.
   * The price is that callers must cast, and the compiler does not check that the form suits the
   * request.
   */
  create(form: never): Promise<HttpReply>
  addedText: string
  /** Why a name cannot be taken; may bring it into its proper form. */
  refusalOf?(form: PlainForm): string | undefined
  /** Asked about a name that is rarely meant. */
  doubtAbout?(name: string): string | undefined
  /** Fields that only the marketing service fills. */
  lockedFields?: string[]
}

/** A kind whose masters are also chosen from a list, to change that field or to delete them. */
export interface PlainKind extends AddedKind {
  title: string
  tabs: { add: string; details: string }
  list(): readonly PlainMaster[]
  labels: AddedKind['labels'] & { chosen: string; chosenField: string }
  hints: AddedKind['hints'] & { chosen: string }
  update(master: never): Promise<HttpReply>
  remove(master: never): Promise<HttpReply>
  updatedText: string
  removedText: string
  /** What is typed for a new master stays when another one is changed or deleted. */
  keepsForm?: boolean
  /**
   * Any count above zero blocks the deletion. Kinds that leave this out are deleted without such a
   * test.
   */
  itemCount?(id: number): number
}

const tabs = { add: 'Add', details: 'Details' }
const rateTabs = { add: 'Add', details: 'view and Delete' }

/**
 * The description is optional, hence a check that accepts everything. The const assertion keeps
 * field as the literal 'description', which the interface demands; as a plain string it would not
 * fit.
 */
const described = { field: 'description', accepts: () => true, tabs } as const
/**
 * Here the second value is required: a missing one is tested as an empty text, which the percent
 * pattern refuses. '18' and '0' pass, '100' does not.
 */
const ratedBy = <Field extends 'percent' | 'discount'>(field: Field) =>
  ({ field, accepts: isPercent, tabs: rateTabs }) as const

/** Central and state taxes follow from GST; entered beside it they would be charged twice. */
function refusalOfTaxName(form: PlainForm): string | undefined {
  // Changes the form itself, so the name is later compared and sent in capitals. The pattern below
  // wants exactly one character before GST: 'cgst' becomes 'CGST' and is refused, while 'GST' and
  // 'UTGST' pass.
  form.name = form.name?.toUpperCase()
  return /^.GST$/.test(form.name ?? '') ? `${form.name} tax name is not allowed. Do you mean GST?` : undefined
}

/** The percent stands in a field of its own. */
const doubtAboutTaxName = (name: string): string | undefined =>
  /^GST.*\d/.test(name)
    ? `Do you mean GST? Only a tax of that name is divided into CGST and SGST, or becomes IGST. Add "${name}" all the same?`
    : undefined

/**
 * The one kind here that counts its items before a deletion. It does not set keepsForm, so a
 * successful change or deletion also empties the add form.
 */
export const category: PlainKind = {
  type: 'category',
  ...described,
  title: 'Category Settings',
  labels: {
    name: 'Category name',
    field: 'Description',
    chosen: 'Category name',
    chosenField: 'Discription',
  },
  hints: { name: '* Category Name is required', chosen: '* Category NameModel is required' },
  list: AppSettingDataSvc.getAllCategory,
  create: AppSettingDataSvc.createCategory,
  update: AppSettingDataSvc.updateCategory,
  remove: AppSettingDataSvc.deleteCategory,
  addedText: 'Category successfully added',
  updatedText: 'Category successfully updated',
  removedText: 'Category successfully deleted',
  // A category without an entry in the list counts as having no items and can be deleted.
  itemCount: (id) => AppSettingDataSvc.getCategoryItemList()[id]?.itemCount ?? 0,
}

/**
 * With keepsForm a half-typed new sub-category survives when another one is changed or deleted.
 * There is no item count, so a deletion is sent straight away.
 */
export const subCategory: PlainKind = {
  type: 'subCategory',
  ...described,
  title: 'Sub-Category Settings',
  labels: {
    name: 'Sub Category Name',
    field: 'Sub-Category description',
    chosen: 'Sub-Category',
    chosenField: 'Description',
  },
  hints: { name: '* Sub-Category number is required', chosen: '*Sub-Category number is required' },
  list: AppSettingDataSvc.getAllSubCategory,
  create: AppSettingDataSvc.createSubCategory,
  update: AppSettingDataSvc.updateSubCategory,
  remove: AppSettingDataSvc.deleteSubCategory,
  addedText: 'Sub-category successfully added',
  updatedText: 'SubCategory successfully updated',
  removedText: 'SubCategory succesfully deleted',
  keepsForm: true,
}

/**
 * Leaves out keepsForm as category does: what was typed for a new unit goes once another unit has
 * been changed or deleted.
 */
export const unit: PlainKind = {
  type: 'unit',
  ...described,
  title: 'Unit Settings',
  labels: {
    name: 'Unit Symbol',
    field: 'Unit description',
    chosen: 'Unit name',
    chosenField: 'description',
  },
  hints: { name: '* Unit Name is required', chosen: '*Unit NameModel is required' },
  list: AppSettingDataSvc.getAllUnits,
  create: AppSettingDataSvc.createUnit,
  update: AppSettingDataSvc.updateUnit,
  remove: AppSettingDataSvc.deleteUnit,
  addedText: 'Unit successfully added',
  updatedText: 'Unit successfully updated',
  removedText: 'Unit successfully deleted',
}

export const rack: PlainKind = {
  type: 'rack',
  ...described,
  title: 'Rack Settings',
  labels: { name: 'Rack No.', field: 'Rack description', chosen: 'Rack', chosenField: 'Description' },
  hints: { name: '* Rack number is required', chosen: '*Rack number is required' },
  list: AppSettingDataSvc.getAllRacks,
  create: AppSettingDataSvc.createRack,
  update: AppSettingDataSvc.updateRack,
  remove: AppSettingDataSvc.deleteRack,
  addedText: 'Rack successfully added',
  updatedText: 'Rack successfully updated',
  removedText: 'rack succesfully deleted',
  keepsForm: true,
}

export const manufacturer: PlainKind = {
  type: 'manufacturer',
  ...described,
  title: 'Manufacturer Settings',
  labels: {
    name: 'Manufacturer Name',
    field: 'Manufacturer description',
    chosen: 'Manufacturer',
    chosenField: 'Description',
  },
  hints: { name: '* Manufacturer name is required', chosen: '*Manufacturer name is required' },
  list: AppSettingDataSvc.getAllManufacturer,
  create: AppSettingDataSvc.createManufacturer,
  update: AppSettingDataSvc.updateManufacturer,
  remove: AppSettingDataSvc.deleteManufacturer,
  addedText: 'Manufacturer successfully added',
  updatedText: 'Manufacturer successfully updated',
  removedText: 'Manufacturer succesfully deleted',
  keepsForm: true,
}

/**
 * The only kind with checks on its name, and they build on each other: 'gst18' is first put into
 * capitals, passes the refusal because nothing stands before GST, and is then questioned as
 * 'GST18' for its digit. Plain 'GST' goes through both without a word.
 */
export const tax: PlainKind = {
  type: 'tax',
  ...ratedBy('percent'),
  title: 'Tax Settings',
  labels: { name: 'Taxname', field: 'percent', chosen: 'Tax name', chosenField: 'percentage' },
  hints: { name: '* Tax Name is required', chosen: '*Tax NameModel is required' },
  refusalOf: refusalOfTaxName,
  doubtAbout: doubtAboutTaxName,
  list: AppSettingDataSvc.getAllTaxes,
  create: AppSettingDataSvc.createTax,
  update: AppSettingDataSvc.updateTax,
  remove: AppSettingDataSvc.deleteTax,
  addedText: 'Tax successfully added',
  updatedText: 'Tax successfully updated',
  removedText: 'Tax successfully deleted',
}

/**
 * Keeps its rate under discount, not percent, so requests and list texts read that key. The locked
 * fields are settled once, when the module loads; a later change of the configuration flag has no
 * effect on them.
 */
export const discount: PlainKind = {
  type: 'discount',
  ...ratedBy('discount'),
  title: 'Discount Settings',
  labels: { name: 'Discount name', field: 'Percent', chosen: 'Discount name', chosenField: 'Discount' },
  hints: { name: '* Discount Name is required', chosen: '* Discount NameModel is required' },
  lockedFields: APPCONFIG.bMarketing ? ['Expiry', 'MaxUnits'] : [],
  list: AppSettingDataSvc.getAllDiscounts,
  create: AppSettingDataSvc.createDiscount,
  update: AppSettingDataSvc.updateDiscount,
  remove: AppSettingDataSvc.deleteDiscount,
  addedText: 'Discount successfully added',
  updatedText: 'Discount successfully updated',
  removedText: 'Discount successfully deleted',
}

/** Charges above 99.99 percent can be added, though not changed to. */
export const charge: AddedKind = {
  type: 'charge',
  field: 'percent',
  // Only undefined is refused, so 150 passes here although the percent pattern of the tax and
  // discount kinds would turn it away.
  accepts: (value) => value !== undefined,
  labels: { name: 'Name', field: 'Value' },
  hints: { name: '* charges name required', field: '* charges value required' },
  create: AppSettingDataSvc.createCharges,
  addedText: 'New Charges successfully added',
}
