/**
 * Resolves at once without opening anything; showLogin hands it 'app.login'.
 */
export async function go(_state: string, _params: { from?: string } = {}): Promise<void> {}
export const showLogin = (): Promise<void> => go('app.login')
