/**
 * The server only distinguishes TP contracts from others, and by that decides who may issue the permit. A third type would have
 * to be sent as one of these two.
 */
export type ContractCode = 'TP' | 'Non TP';

/** The contract types that forms offer. */
export const CONTRACT_TYPES: { code: ContractCode; name: string }[] = [
  { code: 'TP', name: 'TP (VO Duz)' },
  { code: 'Non TP', name: 'Non TP (RUV Evav / RR)' },
];
