import type { SaveReply } from '@/api/customersServerApis'
import { STATE } from '@/api/configDataSvc'
import { gstUtils } from '@/connection/gstUtils'
import { fullName, type AnyPerson } from '@/documents/person'
import { onCurrent } from '@/documents/laterChanges'
import type { CommonToolkit } from '@/frame/commonToolkit'
import type { Template } from '@/frame/navigation/screen'
import { showPopup } from '@/frame/dialogs/popups'
import { mayLose } from '@/frame/dialogs/askBeforeLoss'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { utilsSvc } from '@/frame/utilsSvc'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { customerDataSvc } from './customerDataSvc'
import { newcomer } from './newcomer'
import { accountComplaint, isSamePerson, panOf } from './personRules'
import { messageDuration, savePerson } from './savePerson'

export interface PersonGroup {
  name: string
  show: boolean
}

const groupNames = ['Basic Details', 'Personal Details', 'Bank Details', 'Statutory Info', 'Credit Details']

/** What differs between the registers. */
export interface Register {
  type: 'Customer' | 'Supplier'
  /** Who stands in it, as the user is told. */
  kind: 'Customer' | 'Doctor' | 'Supplier'
  /** The template of the form. */
  template: Template
  /** Groups that only this register's form has. */
  ownGroups?: string[]
  create(person: AnyPerson): Promise<SaveReply>
  update(person: AnyPerson): Promise<SaveReply>
  /** As somebody stands in the register now. */
  find(id: string): AnyPerson | undefined
  created?(person: AnyPerson): void
  people(): readonly AnyPerson[]
  /** True, and said to the user, when somebody with this balance has to stay. */
  refuseDelete(balance: unknown): boolean
  /** Resolves with what the list then says. */
  remove(person: AnyPerson): Promise<string | undefined>
}

/** The one form of customers, doctors and suppliers: looking at somebody, changing, creating and deleting them. */
export function installPersonForm<S extends RootState & CommonToolkit>(screen: S, register: Register) {
  /** As it was when it was opened. */
  let stored: AnyPerson | undefined

  const scope = install(screen, {
    ElementType: register.type,
    /** The person in the form: always a copy. */
    ElementStruct: {} as AnyPerson,
    formState: STATE.VIEW as (typeof STATE)[keyof typeof STATE],
    formTitle: '',
    groups: [...groupNames, ...(register.ownGroups ?? [])].map((name): PersonGroup => ({
      name,
      show: false,
    })),
    saveResultMsg: '',
    /** There while somebody is to be picked: who was entered for that is. */
    pickPerson: undefined as ((person: AnyPerson) => unknown) | undefined,
    deleteResultMsg: '',

    get isDisabled(): boolean {
      return scope.formState === STATE.VIEW
    },

    get isChanged(): boolean {
      return !scope.isDisabled && !isSamePerson(scope.ElementStruct, stored!)
    },

    toggleGroup({ name }: PersonGroup): void {
      for (const group of scope.groups) group.show = group.name === name && !group.show
    },

    showBasicDetails(): void {
      scope.groups.forEach((group, index) => (group.show = index === 0))
    },

    /** Said while the number in the form is a new one that a customer has. */
    get numberExistMessage(): string {
      const { ElementStruct: person } = scope
      return person.phone_number === stored?.phone_number ? '' : customerDataSvc.phoneComplaint(person)
    },

    /** Said while the bank account in the form is a new one that somebody in this register has. */
    get accountExistMessage(): string {
      const { ElementStruct: person } = scope
      return person.account_number === stored?.account_number
        ? ''
        : accountComplaint(person, register.people())
    },

    newPerson: (template: AnyPerson): Promise<void> =>
      openForm(utilsSvc.clone(template), STATE.CREATE, 'New '),

    showPerson(person: AnyPerson): Promise<void> {
      const copy = utilsSvc.clone(person)
      if (typeof copy.credit_balance === 'number')
        copy.credit_balance = Number(copy.credit_balance.toFixed(2))
      return openForm(copy, STATE.VIEW, 'Details of ')
    },

    editPerson(): void {
      scope.showBasicDetails()
      showAs(STATE.EDIT, 'Editing ')
    },

    /** Back from editing; what was changed is given up only when the user says so. */
    async showDetails(): Promise<void> {
      scope.showBasicDetails()
      if (scope.formState !== STATE.EDIT) return
      if (!(await mayLose(scope.isChanged))) return
      scope.ElementStruct = utilsSvc.clone(stored!)
      showAs(STATE.VIEW, 'Detail of ')
    },

    closeModal: (): Promise<void> => dialog.close(),

    takeGstin(): void {
      scope.fillPanNumber()
      scope.fillState()
    },
    fillPanNumber(): void {
      scope.ElementStruct.pan_number = panOf(scope.ElementStruct.gstin_number)
    },

    /** A complete GSTIN of a supplier names the state, unless one was chosen. */
    fillState(): void {
      const { ElementStruct: person } = scope
      if (register.type !== 'Supplier') return
      const gstin = gstUtils.validateGSTIN(person.gstin_number ?? '')
      if (typeof gstin === 'object') person.state_name ||= gstin.state
    },

    /** "Submit" */
    async doAction(): Promise<void> {
      const { ElementStruct: person, formState } = scope
      const gstin = person.gstin_number ? gstUtils.validateGSTIN(person.gstin_number) : undefined
      if (typeof gstin === 'string') return scope.handleError(gstin)
      if (formState === STATE.VIEW) return
      const isNew = formState === STATE.CREATE
      const arrival = newcomer(register.people, fullName(person))
      const isSaved = await savePerson(
        scope,
        () =>
          isNew
            ? register.create(person)
            : register.update(onCurrent(person, stored!, register.find(person.person_id))),
        async () => {
          await scope.closeModal()
          const isInFront = stillInFront()
          const stored = isNew && (await arrival())
          if (stored && isInFront()) scope.pickPerson?.(stored)
        },
      )
      if (isSaved && isNew) register.created?.(person)
    },

    /** Asked every time, whatever the settings say of questions. */
    async confirmDelete(): Promise<void> {
      const person = scope.ElementStruct
      if (!person.person_id || register.refuseDelete(person.credit_balance)) return
      const question = `Are you sure you want to delete this ${register.kind} name and details?`
      if (!(await showPopup({ title: 'DELETE', text: question }))) return
      const isInFront = stillInFront()
      try {
        const message = await register.remove(person)
        if (isInFront()) void scope.closeModal()
        if (message) scope.showFlashMessage(JSON.stringify(message), messageDuration, 'deleteResultMsg')
      } catch (error) {
        scope.handleError(error)
      }
    },
  })

  const dialog = screenDialog(register.template, scope)

  function showAs(state: typeof scope.formState, title: string): void {
    scope.formState = state
    scope.formTitle = title + (state === STATE.CREATE ? register.kind : scope.ElementStruct.first_name)
  }

  function openForm(person: AnyPerson, state: typeof scope.formState, title: string): Promise<void> {
    stored = utilsSvc.clone(person)
    scope.ElementStruct = person
    scope.elementAddCall = false
    scope.showBasicDetails()
    showAs(state, title)
    return dialog.open()
  }

  return scope
}

export type PersonFormScope = ReturnType<typeof installPersonForm>
