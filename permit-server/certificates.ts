export interface CertificateType {
  _id: string;
  name: string;
  /** The role or work that asks for it. */
  needed_for: string;
}

/** A person's certificate, as his record shows it. */
export interface Certificate {
  certificate_type_id: string;
  certificate_type_name: string;
  expire_date: string;
  status: 'VALID' | 'EXPIRED';
}

export const certificateTypes: CertificateType[] = [
  { _id: 'certificate-es', name: 'Entry Supervisor', needed_for: 'ES' },
  { _id: 'certificate-agt', name: 'Authorised Gas Tester', needed_for: 'AGT' },
  { _id: 'certificate-ae', name: 'Authorised Entrant', needed_for: 'AE' },
  { _id: 'certificate-sp', name: 'Stand-by Person', needed_for: 'SP' },
  { _id: 'certificate-tower', name: 'Tower Climbing', needed_for: 'TOWER_SUBWORKTYPE' },
  { _id: 'certificate-scaffold', name: 'Scaffolding', needed_for: 'SCAFFOLD_SUBWORKTYPE' },
  { _id: 'certificate-crane', name: 'Mobile Crane Operator', needed_for: 'MOBILECRANE_SUBWORKTYPE' },
];

/** "agt" is a valid certificate of a gas tester, "agt:EXPIRED" one that has run out. */
export function demoCertificate(text: string): Certificate {
  const [type, status = 'VALID'] = text.split(':');
  const { _id, name } = certificateTypes.find((known) => known._id === `certificate-${type}`)!;
  return {
    certificate_type_id: _id,
    certificate_type_name: name,
    expire_date: status === 'VALID' ? '31-12-2035' : '31-03-2025',
    status: status as Certificate['status'],
  };
}
