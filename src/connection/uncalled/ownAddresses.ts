/** The addresses under which others on the network see this computer. */
export async function getAllLocalIPS(): Promise<{ ip: string; mac: string }[]> {
  const addresses = (await globalThis.desktopShell?.networkAddresses()) ?? []
  return addresses
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address: ip, mac }) => ({ ip, mac }))
}
