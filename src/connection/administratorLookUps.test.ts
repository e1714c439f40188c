/*
 * Runs the three look-ups side by side against one set of user documents and compares what each
 * passes to its callback. The cases differ only in which administrator documents exist, which
 * decides between the shared one, the app type's own and the defaults.
 */
import { expect, it, vi } from 'vitest'
import { loggerSvc } from '@/logging/loggerSvc'
import { eventually, openLocalDatabases } from '@/testing/localDatabases'
import { administratorLookUps } from './administratorLookUps'
import { databaseSet } from './databaseSet'

vi.spyOn(loggerSvc, 'error').mockImplementation(() => {})

const id = 'org.couchdb.user:admin'
const question = { text: 'First school?' }
const shared = { _id: id, APP_TYPE: 'pharmacy', username: 'boss', securityQuestion1: question }
/**
 * Its passwordHasToBeChanged must not leak into another app type: bChange stays false in each
 * case.
 */
const ofRetail = { _id: id, APP_TYPE: 'retail', passwordHasToBeChanged: true }
const own = { _id: `${id}_pharmacy`, name: 'meera', username: 'meera' }

const { forgotPassowrd, checkIfAdminPasswordHasToBeChanged, getDemoLoginUserCreds } = administratorLookUps

it.each([
  [
    'the server has one for all',
    [shared],
    'admin',
    { bChange: false, bSecure: false, userName: 'admin' },
    'boss',
  ],
  [
    'this app type has its own',
    [ofRetail, own],
    'meera',
    { bChange: false, bSecure: false, userName: 'meera' },
    'meera',
  ],
  [
    'this app type has none',
    [ofRetail],
    'admin',
    { bChange: false, bSecure: false, userName: 'admin' },
    'admin',
  ],
])('finds the administrator when %s', async (_, users, forgotten, check, demoName) => {
  const answers = [vi.fn(), vi.fn(), vi.fn()] as const
  await openLocalDatabases({ _users: users })
  // The look-ups ask the remote database, so the local one takes its place and no server is
  // needed.
  vi.spyOn(databaseSet, 'getThisRemotePouchDB').mockReturnValue(
    databaseSet.getThisLocalPouchDB('_users') as never,
  )
  forgotPassowrd(answers[0])
  checkIfAdminPasswordHasToBeChanged(answers[1])
  getDemoLoginUserCreds(answers[2])
  // The look-ups return before their answers arrive. In the last case the second document is
  // missing, yet each callback must still run, with defaults.
  await eventually(() => answers.forEach((answer) => expect(answer).toHaveBeenCalledOnce()))
  expect(answers[0]).toHaveBeenCalledWith(expect.objectContaining({ userName: forgotten }))
  expect(answers[1]).toHaveBeenCalledWith(check)
  expect(answers[2]).toHaveBeenCalledWith({ userName: demoName, password: '' })
})
