import { testCalls } from '../../testing/calls';
import { AssessmentTypesService } from './assessment-types.service';

testCalls(AssessmentTypesService, [
  [(types) => types.getListOfAssessType('tenant-1'), 'GET /assessment-type?tenant_id=tenant-1'],
]);
