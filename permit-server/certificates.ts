export interface CertificateType {
  _id: string;
  name: string;
  /** The role or work that requires it. */
  needed_for: string;
}

/** A certificate as a person's record shows it. */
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

/** Whether one of the certificates is valid for the role or work. True if it requires none. */
export function isCertified(certificates: Certificate[], work: string): boolean {
  const needed = certificateTypes.find(({ needed_for }) => needed_for === work);
  return (
    !needed || certificates.some((held) => held.certificate_type_id === needed._id && held.status === 'VALID')
  );
}
