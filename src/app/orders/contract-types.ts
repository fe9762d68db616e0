/** The types of contract under which work is ordered, as forms offer them. */
export const CONTRACT_TYPES = [
  { code: 'TP', name: 'TP (VO Duz)' },
  { code: 'Non TP', name: 'Non TP (RUV Evav / RR)' },
];
