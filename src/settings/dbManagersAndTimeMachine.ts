/*
 * Gives a screen the actions that reset a demonstration shop or have its server make up masters
 * and transactions. What is typed gathers in one shared record, and the forms hand such a record
 * to the generating actions. Every request passes through run, which admits one at a time, covers
 * the screen with a notice and turns a failure into false. The generating actions go through
 * generate as well, which empties the record after a success, while the reset asks before and
 * after its request.
 */
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { dbManagersAndTimeMachineApis } from './dbManagersAndTimeMachineApis'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { loginServerApis } from '@/api/loginServerApis'
import { showPopup } from '@/frame/dialogs/popups'

export type TMField =
  | 'customers'
  | 'items'
  | 'employees'
  | 'suppliers'
  | 'sales'
  | 'receivings'
  | 'salesDuration'
  | 'receiveDuration'
  | 'years'
  | 'months'
  | 'weeks'
  | 'days'
  | 'customersAday'
  | 'suppliersAday'
  | 'employeesAday'
  | 'itemsAday'
  | 'salesTxnADay'
  | 'receiveTxnADay'

type TMData = Partial<Record<TMField, number>>

export type DbManagersScope = ReturnType<typeof dbManagersAndTimeMachine>

const askAndWait = (text: string) => showPopup({ title: 'Message', text })

/** Resets a demonstration shop and lets its server make up data. */
export function dbManagersAndTimeMachine(screen: RootState) {
  const scope = install(installCommonToolkit(screen), {
    /** One record for all forms of the screen; absent until something is typed. */
    TMData: undefined as TMData | undefined,

    type(field: TMField, value?: number) {
      // A new record replaces the old one on each entry, and spreading an absent record adds
      // nothing, so the first entry needs no special case. Typing 5 customers and then 20 items
      // gives { customers: 5, items: 20 }.
      scope.TMData = { ...scope.TMData, [field]: value }
    },

    async resetDatabase() {
      if (!(await askAndWait('Please Restart The Application After DB-RESET!!'))) return
      const isDone = await run('Droping Dbs...', dbManagersAndTimeMachineApis.resetDataBaseApi)
      // The second question depends on the result of run, so a reset that failed or was turned
      // away as a second request does not lead to the home screen.
      if (isDone && (await askAndWait('Please Restart The Application NOW!!!')))
        await loginServerApis.go2HomeScreen()
    },

    createTimemachineData: ({ customers, suppliers, employees, items }: TMData) =>
      generate('Creating Item/Suppliers/Customers/Employees in Dbs...', () =>
        dbManagersAndTimeMachineApis.createTimeMachineDataApi({
          customers,
          suppliers,
          employees,
          items,
          debug: false,
        }),
      ),

    createTransactionData: ({ sales, receivings, salesDuration, receiveDuration }: TMData) =>
      generate('Creating Sales/Receivings Txns in Dbs...', () =>
        dbManagersAndTimeMachineApis.createTransactionDataApi({
          sales,
          receivings,
          debug: false,
          salesDuration,
          receiveDuration,
        }),
      ),

    // The four counts of masters are renamed with a leading i. Sales and receivings are taken out
    // here and not sent; whatever else the record holds, such as years or itemsAday, goes along in
    // spans under its own name.
    runTimemachine: ({ customers, suppliers, employees, items, sales, receivings, ...spans }: TMData) =>
      generate('Started Time Machine', () =>
        dbManagersAndTimeMachineApis.runTimeMachineApi({
          clientType: 'DeskTopApp',
          appType: 'retail',
          debug: false,
          iCustomers: customers,
          iSuppliers: suppliers,
          iEmployees: employees,
          iItems: items,
          ...spans,
          isApplyRandomness: false,
        }),
      ),
  })

  async function run(notice: string, request: () => Promise<unknown>): Promise<boolean> {
    // Checked and set before the first await, so a second press finds the flag already raised. The
    // caller cannot tell this false from that of a failed request.
    if (scope.elementAddCall) return false
    scope.elementAddCall = true
    loadingOverlay.showNotice(notice)
    try {
      await request()
      return true
    } catch (error) {
      scope.handleError(error)
      return false
    } finally {
      // Runs after success and failure alike; a flag left standing would turn away every later
      // request of this scope.
      scope.elementAddCall = false
      loadingOverlay.hideNotice()
    }
  }

  async function generate(notice: string, request: () => Promise<unknown>): Promise<void> {
    // After a failure the numbers stay, so they can be sent again without typing.
    if (await run(notice, request)) scope.TMData = {}
  }

  return scope
}
