const patience = 5000

/** The build puts a hash of its content into the name of the app's script. */
const ownScript = () => document.querySelector('script[type="module"][src]')?.getAttribute('src')

/**
 * Whether a server that was away came back with another build of the app. A page that comes from elsewhere, as in a
 * phone's shell, has its own updates.
 */
export async function hasNewerBuild(serverUrl: string): Promise<boolean> {
  const script = ownScript()
  if (!script || new URL(serverUrl).origin !== location.origin) return false
  try {
    const reply = await fetch(location.href, { cache: 'no-cache', signal: AbortSignal.timeout(patience) })
    return reply.ok && !(await reply.text()).includes(`"${script}"`)
  } catch {
    return false
  }
}
