/**
 * The server only knows whether a contract is TP, and by that who may issue its permit: a third type would be sent as
 * one of these two.
 */
export type ContractCode = 'TP' | 'Non TP';

/** The types of contract under which work is ordered, as forms offer them. */
export const CONTRACT_TYPES: { code: ContractCode; name: string }[] = [
  { code: 'TP', name: 'TP (VO Duz)' },
  { code: 'Non TP', name: 'Non TP (RUV Evav / RR)' },
];
